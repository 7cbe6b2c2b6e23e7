/*
 * Sends mouse and key events to a room page 800 pixels wide, where the open member list covers the
 * chat, and checks where the input ends up. `enter` first puts Huda into the room through a
 * `TestClient` and then the page as Finch, so that the tests have someone to pick in the member
 * list. The locator helpers are functions of the page and find their element anew at each use.
 * Steps inside a test depend on one another, because open panels, the focus and the text in the
 * field carry over.
 */
import type { Page } from '@playwright/test';
import type { RunningService } from '../../service/service';
import { TestClient } from '../../service/test_client';
import { enterRoom, expect, openHome, test, tr } from './app';

// Too narrow to show the member list beside the chat.
test.use({ isMobile: false, hasTouch: false, viewport: { width: 800, height: 700 } });

const members = (page: Page) => page.getByRole('complementary', { name: 'Users' });
const smiles = (page: Page) => page.getByRole('region', { name: tr('emoji_classic_hint') });
/**
 * `first()` is needed because Playwright refuses to click when a name matches several buttons. A
 * pattern such as `/^Users/` also matches if more text follows the word.
 */
const click = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).first().click();

/** Enters a room. Returns the connection of Huda, who is already there. */
async function enter(page: Page, service: RunningService): Promise<TestClient> {
  // This number has to belong to the room that the list shows as 'English Practice'. Otherwise
  // Finch would enter a room without Huda.
  const huda = await TestClient.enter(service, 'Huda', '2003');
  await openHome(page, 'English');
  await enterRoom(page, 'English Practice', 'Finch');
  return huda;
}

test('the mouse selects text in the chat instead of pulling the member list open', async ({
  page,
  service,
}) => {
  const huda = await enter(page, service);
  await huda.request('CHAT_SEND', { text: 'Tea with mint and a little sugar' });
  const text = page.getByRole('log').getByText('Tea with mint');
  // Waits until the chat has scrolled to the new line.
  await text.hover({ position: { x: 1, y: 10 } });
  await page.mouse.down();
  // The position is relative to the viewport, so it is read only after the hover has scrolled the
  // line into place.
  const { x, y, width } = (await text.boundingBox())!;
  // The drag runs from 1 pixel inside the left edge to 1 pixel inside the right edge. Ten
  // intermediate moves make it look like a swipe, which is what could pull the member list open.
  await page.mouse.move(x + width - 1, y + 10, { steps: 10 });
  await page.mouse.up();
  // A `Selection` can't be passed out of the page, so it is turned into text there. The expected
  // part leaves out both ends of the line, where a character may be missed.
  expect(await page.evaluate(() => `${getSelection()}`)).toContain('with mint and a little');
  await expect(members(page)).toBeHidden();
});

test('Escape closes the smiles, clears the search, then closes the member list, and nothing else', async ({
  page,
  service,
}) => {
  await enter(page, service);
  await click(page, tr('emoji_classic_hint'));
  const button = page.getByRole('button', { name: /^Users/ });
  // `press` focuses the button before it sends the key. That matters at the end, when closing the
  // list must give the focus back to this button.
  await button.press('Enter');
  await members(page).getByRole('button', { name: 'Huda' }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
  // The second event is a repetition, as when the key is held.
  await page.keyboard.down('Escape');
  // Without an `up` in between, Playwright marks this event as a repetition. It must not count as
  // a second Escape, or the smiles would close together with the dialog.
  await page.keyboard.down('Escape');
  await page.keyboard.up('Escape');
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(smiles(page)).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(smiles(page)).toBeHidden();
  const search = members(page).getByRole('searchbox');
  // With text in the search, one Escape only empties it, and the list stays open until the next
  // one.
  await search.fill('hud');
  await page.keyboard.press('Escape');
  await expect(search).toHaveValue('');
  // Changes immediately, unlike the list, which slides away.
  await expect(button).toHaveAttribute('aria-pressed', 'true');
  await page.keyboard.press('Escape');
  await expect(members(page)).toBeHidden();
  await expect(button).toBeFocused();

  await click(page, /^Users/);
  await members(page).getByRole('button', { name: 'Huda' }).click();
  await click(page, 'New private message');
  // At 1200 pixels the member list has room beside the chat. It is then part of the layout, so the
  // two presses of Escape must leave both it and the private conversation open.
  await page.setViewportSize({ width: 1200, height: 700 });
  await expect(members(page)).toBeVisible();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  // Closing would take a moment.
  await page.waitForTimeout(500);
  await expect(members(page)).toBeVisible();
  await expect(page.getByRole('log', { name: 'Private Huda' })).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('typed text goes into the message field without a click, unless a dialog, the member list or another field has the focus', async ({
  page,
  service,
}) => {
  await enter(page, service);
  const field = page.locator('textarea');
  // Makes sure that it is the typing that moves the focus. The first character, '5', must arrive
  // in the field too.
  await expect(field).not.toBeFocused();
  await page.keyboard.type('5 o’clock');
  await expect(field).toHaveValue('5 o’clock');

  await click(page, tr('emoji_classic_hint'));
  await smiles(page).getByRole('button', { name: 'slight smile' }).click();
  // The browser moves the cursor to the start, and the app moves it back in the next frame.
  const cursor = () => field.evaluate((element: HTMLTextAreaElement) => element.selectionStart);
  // The smile adds ':5.' to the 9 characters of '5 o’clock', so the cursor belongs at 12. Typing
  // before it gets there would put 'ok' at the start of the text.
  await expect.poll(cursor).toBe('5 o’clock:5.'.length);
  await page.keyboard.type('ok');
  await expect(smiles(page)).toBeHidden();
  await expect(field).toHaveValue('5 o’clock:5.ok');
  await page.keyboard.press('Enter');

  // The open member list covers the chat.
  await click(page, /^Users/);
  await expect(members(page)).toBeFocused();
  await page.keyboard.type('lost');
  await expect(field).toHaveValue('');
  await click(page, /^Users/);
  await expect(members(page)).toBeHidden();
  // A space doesn't move the focus, so it is dropped. The 'a' does, and the field receives 'and'
  // without the space.
  await page.keyboard.type(' and');
  await expect(field).toHaveValue('and');

  await click(page, /^Users/);
  await expect(members(page)).toBeFocused();
  // The list is still open here. What decides is where the focus is, so a click into the field is
  // enough to type again.
  await field.click();
  await page.keyboard.type('ok');
  await expect(field).toHaveValue('andok');
  await field.clear();
  await members(page).getByRole('searchbox').focus();
  await page.keyboard.type('hud');
  await expect(members(page).getByRole('searchbox')).toHaveValue('hud');
  await members(page).getByRole('button', { name: 'Huda' }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.keyboard.type('lost');
  await expect(field).toHaveValue('');
  await click(page, 'New private message');
  await expect(page.getByRole('log', { name: 'Private Huda' })).toBeVisible();
  await page.keyboard.type('Hi');
  await expect(field).toHaveValue('Hi');
});

test('only keys that type a letter or digit move the focus to the message field', async ({
  page,
  service,
}) => {
  await enter(page, service);
  // Windows reports AltGr as Ctrl and Alt together. Only the AltGraph modifier tells a typed 'ł'
  // from a shortcut.
  const altGr = { ctrlKey: true, altKey: true, modifierAltGraph: true };
  const keys: readonly [KeyboardEventInit, boolean][] = [
    [{ key: 'س' }, true],
    [{ key: '٣' }, true],
    [{ key: 'لا' }, true],
    // The same key in Chrome on Windows.
    [{ key: 'Unidentified', code: 'KeyB' }, true],
    [{ key: 'ł', ...altGr }, true],
    [{ key: 'c', ctrlKey: true }, false],
    [{ key: 'c', metaKey: true }, false],
    [{ key: 'c', altKey: true }, false],
    [{ key: ' ' }, false],
    [{ key: 'Enter' }, false],
    [{ key: 'F5' }, false],
    [{ key: 'Dead' }, false],
  ];
  const field = page.locator('textarea');
  for (const [key, movesFocus] of keys) {
    // Takes away the focus that the previous key may have moved, so that each row starts from the
    // same state.
    await field.blur();
    // A dispatched event can carry any key, even one that the keyboard of the test machine lacks.
    // It runs the handlers but types no text, so only the focus is checked.
    await page.locator('body').dispatchEvent('keydown', { bubbles: true, ...key });
    const isFocused = await field.evaluate((element) => element === document.activeElement);
    // The key is on both sides so that a failure shows which row it belongs to.
    expect([key, isFocused]).toEqual([key, movesFocus]);
  }
});
