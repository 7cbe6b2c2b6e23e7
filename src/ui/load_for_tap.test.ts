import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { closeDialogs, showDialog } from './dialogs';
import { homePages } from './home_pages';
import { loadForTap } from './load_for_tap';
import { navigation } from './navigation';

const loadSupport = async () => 'support';
const openQuestion = () => void showDialog({ label: 'Question', content: () => null });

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
    () => [openQuestion(), closeDialogs()],
    'support',
  ],
  ['does not cover a question', openQuestion, undefined],
  ['does not cover another page', () => navigation.open('/RoomsSearchScr'), undefined],
  [
    'does not follow to another page of the home screen',
    () => homePages.choose('store'),
    undefined,
  ],
])('what a tap brings late %s', async (_, act, expected) => {
  const result = loadForTap(loadSupport);
  act();
  expect(await result).toBe(expected);
});

test('two taps bring one thing', async () => {
  expect(await Promise.all([loadForTap(loadSupport), loadForTap(loadSupport)])).toEqual([
    undefined,
    'support',
  ]);
});
