/*
 * Checks whether a part that arrives late may still open, depending on what the user did between
 * the tap and its arrival.
 */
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

// Open dialogs and the current path outlive a test, so they are reset for the next one.
afterEach(() => {
  closeDialogs();
  navigation.replaceAll('/HomeScr');
});

test.each<[string, () => unknown, string | undefined]>([
  ['opens if the user waits for it', () => {}, 'support'],
  ['opens if the user has left and returned', () => [openQuestion(), closeDialogs()], 'support'],
  ['does not cover a dialog that has opened', openQuestion, undefined],
  [
    'does not cover another screen that has opened',
    () => navigation.open('/RoomsSearchScr'),
    undefined,
  ],
  [
    'does not open if the user has switched to another tab',
    () => homePages.choose('store'),
    undefined,
  ],
])('a part of the app that loads slowly after a tap %s', async (_, act, expected) => {
  // The load isn't awaited until `act` has run, so the user's action falls between the tap and the
  // result.
  const result = loadForTap(loadSupport);
  act();
  expect(await result).toBe(expected);
});

// Both calls start before either load finishes, so the second tap has already replaced the first
// when the results are compared.
test('if the user taps two buttons whose screens are still loading, only the second screen opens', async () => {
  expect(await Promise.all([loadForTap(loadSupport), loadForTap(loadSupport)])).toEqual([
    undefined,
    'support',
  ]);
});
