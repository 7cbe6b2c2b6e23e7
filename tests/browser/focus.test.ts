/*
 * Checks where the keyboard focus goes when screens open and close, and when the focused control
 * disappears. This matters to screen readers and keyboard users, who continue from the focused
 * element. On phones the focus goes to the end of the chat, on desktops to the chat itself, and
 * controls that were in use get it back. The tests distinguish real taps, which may focus a
 * button, from dispatched clicks, which do not.
 */
import type { Locator } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { enterRoom, expect, openHome, openLogin, openMenuOf, swipe, test, tr } from './app';

/** The end of the chat, which screen readers reach right after the newest line. */
const endOf = (chat: Locator) => chat.getByRole('region');

test('when a screen opens, the focus moves into it, and returns when the screen closes', async ({
  page,
  service,
}) => {
  // A second member, with whom a private conversation can be opened later.
  const huda = await TestClient.enter(service, 'Huda', '2003');
  await openHome(page, 'English');
  await enterRoom(page, 'English Practice', 'Finch');
  const chat = page.getByRole('log', { name: 'Room chat' });
  const button = (name: string | RegExp) => page.getByRole('button', { name });
  await expect(endOf(chat)).toBeFocused();
  // No focus ring, although the room was entered with a key of the on-screen keyboard.
  await expect(page.locator(':focus-visible')).toHaveCount(0);

  await button('Menu').tap();
  await page.getByText('Personal settings').tap();
  await expect(page.locator(':focus')).toContainText('Personal settings');
  await page.goBack();
  await expect(button('Menu')).toBeFocused();

  const members = page.getByRole('complementary', { name: 'Users' });
  await button(/^Users/).tap();
  await expect(members).toBeFocused();
  // Taps beside the member list, which closes it.
  await page.touchscreen.tap(370, 400);
  await expect(endOf(chat)).toBeFocused();
  await button(/^Users/).tap();
  await expect(members).toBeFocused();
  await button(/^Users/).tap();
  await expect(endOf(chat)).toBeFocused();
  // In other browsers than Chromium, a tapped button may not get the focus.
  await button(/^Users/).tap();
  await expect(members).toBeFocused();
  // Leaves nothing focused, and the dispatched click below does not focus the button either. The
  // page therefore cannot rely on the button having had the focus.
  await members.blur();
  await button('Close').dispatchEvent('click');
  await expect(endOf(chat)).toBeFocused();

  const field = page.getByRole('textbox');
  await field.tap();
  // The swipe to the right opens the list and the one to the left closes it. Both drift by 10
  // pixels, as a finger does.
  await swipe(page, [30, 400], [260, 410]);
  await expect(members).toBeVisible();
  await swipe(page, [200, 400], [40, 410]);
  await expect(members).toBeHidden();
  // The field had the focus before the list was opened by a swipe, so it gets it back instead of
  // the chat.
  await expect(field).toBeFocused();

  await (await openMenuOf(page, 'Huda')).getByText('New private message').tap();
  await expect(endOf(page.getByRole('log', { name: 'Private Huda' }))).toBeFocused();
  // The "Private" button first closes the conversation, then opens the list of conversations.
  await button('Private').first().tap();
  await expect(endOf(chat)).toBeFocused();
  await button('Private').first().tap();
  await expect(page.getByRole('region', { name: 'Private chats' })).toBeFocused();
  await page.getByText('Back to public chat').first().tap();
  await expect(endOf(chat)).toBeFocused();

  await field.tap();
  // Dispatched so that the button does not take the focus: someone who is typing can switch
  // conversations and go on typing.
  await page.getByRole('navigation').getByRole('button', { name: 'Huda' }).dispatchEvent('click');
  await expect(page.getByRole('log', { name: 'Private Huda' })).toBeVisible();
  await expect(field).toBeFocused();
  await huda.disconnect();
});

test('the focus moves to the front screen when the focused control disappears or is disabled', async ({
  page,
}) => {
  await openHome(page, 'English');
  const login = await openLogin(page, 'English Practice', 'Dalia');
  await login.getByRole('button', { name: 'Registered' }).tap();
  // The wrong password leads to the dialog with the server's reply. When that closes, the focus
  // has to return to the login screen.
  await login.getByRole('textbox', { name: 'Password (name)' }).fill('wrong');
  await login.getByRole('button', { name: 'Enter' }).tap();
  await page.getByRole('dialog', { name: 'Server reply' }).getByRole('button').tap();
  await expect(login).toBeFocused();
  await login.getByRole('button', { name: tr('own_avatar') }).tap();
  await page.goBack();
  await expect(login.getByRole('button', { name: tr('own_avatar') })).toBeFocused();
  // Typing a key makes the browser treat the user as a keyboard user, which could bring up a focus
  // ring after the login is closed.
  await login.getByRole('textbox', { name: 'Nickname' }).press('s');
  await page.goBack();
  await expect(login).toBeHidden();
  await expect(page.locator(':focus-visible')).toHaveCount(0);

  const chat = page.getByRole('log', { name: 'Room chat' });
  await enterRoom(page, 'English Practice', 'Finch');
  await page.getByRole('button', { name: 'Menu' }).tap();
  await page.getByText('Exit room').tap();
  await page.getByRole('button', { name: 'Leave' }).tap();
  // The second entry starts from a page that has already shown and removed a chat.
  await enterRoom(page, 'English Practice', 'Finch');
  await expect(endOf(chat)).toBeFocused();
  await page.getByRole('textbox').fill('Good morning');
  await page.getByRole('button', { name: 'Send' }).tap();
  await chat.getByText('Good morning').tap();
  // The deleted line can no longer hold the focus, so it moves to the end of the chat.
  await page.getByText('Delete for me').tap();
  await expect(endOf(chat)).toBeFocused();
  // 880 characters, enough for the text to be cut off. The button that opens it disappears when
  // tapped, and must not take the focus with it.
  await page.getByRole('textbox').fill('Good night '.repeat(80));
  await page.getByRole('button', { name: 'Send' }).tap();
  await chat.getByRole('button', { name: tr('show_whole_text') }).tap();
  await expect(endOf(chat)).toBeFocused();
});

for (const device of ['phone', 'desktop']) {
  test(`on a ${device}, entering a room moves the focus from the login directly to the chat, also the second time`, async ({
    browser,
    baseURL,
  }) => {
    const hasTouch = device === 'phone';
    const context = await browser.newContext({ baseURL: baseURL!, isMobile: hasTouch, hasTouch });
    const page = await context.newPage();
    await openHome(page, 'English');
    await enterRoom(page, 'English Practice', 'Finch');
    await page.getByRole('button', { name: 'Menu' }).click();
    await page.getByText('Exit room').click();
    await page.getByRole('button', { name: 'Leave' }).click();

    const login = await openLogin(page, 'English Practice', 'Finch');
    // Phones would open the keyboard for a text field.
    const focused = await page.evaluateHandle(() => {
      const roles: (string | null)[] = [];
      // Listens from here on, so the focus changes while the login was opening are not recorded.
      // An input without a role attribute would be recorded as null, which reveals a detour
      // through a text field.
      document.addEventListener('focusin', ({ target }) =>
        roles.push((target as Element).closest('[role], input')!.role),
      );
      // The handle refers to the live array, so the roles added after this call can be read at the
      // end.
      return roles;
    });
    await login.getByRole('textbox', { name: 'Nickname' }).press('Enter');
    const chat = page.getByRole('log', { name: 'Room chat' });
    await expect(hasTouch ? endOf(chat) : chat).toBeFocused();
    // The same result for both devices: the region at the end of the chat has the log as its
    // nearest element with a role attribute.
    expect(await focused.jsonValue()).toEqual(['dialog', 'log']);
  });
}

test('on a desktop, keyboard users continue at the same position when something is removed', async ({
  browser,
  baseURL,
}) => {
  // Wide enough for the member list to be open from the start, so the first press of "Users" below
  // hides it.
  const desk = { viewport: { width: 1400, height: 900 }, isMobile: false, hasTouch: false };
  const page = await (await browser.newContext({ baseURL: baseURL!, ...desk })).newPage();
  await openHome(page, 'English');
  const login = await openLogin(page, 'English Practice', 'Finch');
  await login.getByRole('button', { name: tr('own_avatar') }).press('Enter');
  await page.keyboard.press('Escape');
  // After the avatar screen was closed with Escape, Tab must still move from the field to a button
  // within the login.
  await login.getByRole('textbox', { name: 'Nickname' }).press('Tab');
  await expect(login.locator('button:focus')).toHaveCount(1);
  await page.keyboard.press('Escape');
  await enterRoom(page, 'English Practice', 'Finch');
  const users = page.getByRole('button', { name: /^Users/ });
  await users.press('Enter');
  await expect(page.getByRole('complementary', { name: 'Users' })).toBeHidden();
  await expect(users).toBeFocused();

  const lines = page.getByRole('log').getByRole('listitem');
  const senderIn = (text: string) => lines.filter({ hasText: text }).getByRole('button');
  for (const text of ['first', 'second', 'third']) {
    await page.getByRole('textbox').fill(text);
    await page.getByRole('textbox').press('Enter');
    // Waits for the line before the next is sent, so that "second" lies between the others.
    await expect(senderIn(text)).toBeVisible();
  }
  // The sender's name is the button that opens the options of a message.
  await senderIn('second').press('Enter');
  await page.getByRole('button', { name: 'Delete for me' }).press('Enter');
  await expect(senderIn('second')).toHaveCount(0);
  await page.keyboard.press('Tab');
  // One Tab from the place of the deleted line reaches the next one. If the focus had been reset
  // to the start of the page, Tab would land elsewhere.
  await expect(senderIn('third')).toBeFocused();
});
