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
  ['opens if the user waits', () => {}, 'support'],
  ['opens if the user has left and returned', () => [openQuestion(), closeDialogs()], 'support'],
  ['does not cover a question', openQuestion, undefined],
  ['does not cover another page', () => navigation.open('/RoomsSearchScr'), undefined],
  ['does not open on another page of the home screen', () => homePages.choose('store'), undefined],
])('a part that loads slowly after a tap %s', async (_, act, expected) => {
  const result = loadForTap(loadSupport);
  act();
  expect(await result).toBe(expected);
});

test('of two taps, only the last one opens its part', async () => {
  expect(await Promise.all([loadForTap(loadSupport), loadForTap(loadSupport)])).toEqual([
    undefined,
    'support',
  ]);
});
