import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { closeDialogs, showDialog } from './dialogs';
import { homePages } from './home_pages';
import { loadForTap } from './load_for_tap';
import { navigation } from './navigation';

const late = async () => 'support';
const ask = () => void showDialog({ label: 'Question', content: () => null });

beforeEach(() => {
  vi.stubGlobal('document', {});
  vi.stubGlobal('history', { pushState: () => {}, go: () => {} });
});

afterEach(() => {
  closeDialogs();
  navigation.replaceAll('/HomeScr');
});

test.each<[string, () => unknown, string | undefined]>([
  ['is there for whoever waits', () => {}, 'support'],
  [
    'is there for whoever has looked elsewhere and come back',
    () => [ask(), closeDialogs()],
    'support',
  ],
  ['does not cover a question', ask, undefined],
  ['does not cover another page', () => navigation.open('/RoomsSearchScr'), undefined],
  [
    'does not follow to another page of the home screen',
    () => homePages.choose('store'),
    undefined,
  ],
])('what a tap brings late %s', async (_, meanwhile, brought) => {
  const answer = loadForTap(late);
  meanwhile();
  expect(await answer).toBe(brought);
});

test('two taps bring one thing', async () => {
  expect(await Promise.all([loadForTap(late), loadForTap(late)])).toEqual([undefined, 'support']);
});
