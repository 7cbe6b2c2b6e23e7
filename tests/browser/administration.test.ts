/*
 * Drives the administration of rooms in a real browser and checks the effects in several places:
 * on the administrator's page, on a second page or connection that plays another user, and in the
 * state of the service, which the tests can read and change directly. A test typically enters a
 * room through `openPanel`, acts through roles and visible texts, and waits for the page or a push
 * before it relies on the result. `TestClient` stands in for users who need no page. The fixtures
 * start a service for each test, so bans, accounts and settings don't carry over from one test to
 * the next.
 */
import type { Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import {
  enterAs,
  enterRoom,
  expect,
  memberOf,
  openHome,
  openLogin,
  openMenuOf,
  signIn,
  swipe,
  test,
  tr,
} from './app';

/**
 * The name and the number must belong to the same room: the page finds the room by its name, while
 * `TestClient` and `service.state` need the number.
 */
const ROOM = 'English Practice';
const ROOM_NUMBER = '2003';

/** Enters the room as its owner or a member of its staff, and opens one part of the room settings. */
async function openPanel(page: Page, part: string, nickname = 'سلطان', password = 'owner') {
  // `openHome` expects the language question of a first start, so this can run only once per page
  // or browser context.
  await openHome(page, 'English');
  await enterAs(page, ROOM, nickname, password);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Room settings' }).click();
  await page.getByRole('tab', { name: part }).click();
}

test('the owner changes the mic settings, and a second phone shows them', async ({
  page,
  browser,
  baseURL,
}) => {
  // A separate context has its own storage, so this page starts like a new phone and gets the
  // language question that `openHome` answers.
  const guest = await (await browser.newContext({ baseURL, hasTouch: true })).newPage();
  await openHome(guest, 'English');
  await enterRoom(guest, ROOM, 'Falcon');
  // A locator is looked up again at each assertion, so this one serves for the count before the
  // change and the count after it.
  const seats = guest.getByRole('button', { name: /^Slot/ });
  await expect(seats).toHaveCount(0);

  await openPanel(page, 'Settings');
  await page.getByRole('tab', { name: 'Voice' }).click();
  await page.getByRole('radio', { name: 'Four mics' }).check();
  const seconds = page.getByRole('textbox', { name: /^Visitors/ });
  // The field accepts Arabic-Indic digits and turns them into 90.
  await seconds.fill('٩٠');
  await expect(seconds).toHaveValue('90');
  // The label's height makes the swipe start on the section's content. The finger moves 240 pixels
  // to the left at that height, which leads from Voice to the next tab, Camera.
  const { y } = (await page.getByText('Four mics').boundingBox())!;
  await swipe(page, [300, y], [60, y]);
  await expect(page.getByRole('tab', { name: 'Camera', selected: true })).toBeVisible();
  // Text that is typed in another section isn't saved with this one.
  await page.getByRole('tab', { name: 'Advanced' }).click();
  await page.getByRole('textbox', { name: 'Room description' }).fill('We <3 English');
  // The mic choice has not been saved yet. It must survive the visits to Camera and Advanced, or
  // the guest wouldn't see four mics after saving.
  await page.getByRole('tab', { name: 'Voice' }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Voice settings saved')).toBeVisible();
  // The guest's page isn't reloaded, so the seats can only appear because the service passes the
  // change on.
  await expect(seats).toHaveCount(4);
  await page.getByRole('tab', { name: 'Advanced' }).click();
  await expect(page.getByRole('textbox', { name: 'Room description' })).toHaveValue(
    'We <3 English',
  );
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect(page.getByText('Room settings synced')).toBeVisible();
});

test('a link to an image that cannot be loaded is saved only after a confirmation', async ({
  page,
  service,
}) => {
  await openPanel(page, 'Settings');
  await page.getByRole('tab', { name: 'Advanced' }).click();
  const link = page.getByRole('textbox', { name: 'External image link' });
  // Without `exact`, the name would also match "Save anyway", since names are matched by
  // substring.
  const save = page.getByRole('button', { name: 'Save', exact: true });
  // A function, because each check needs the value that the service holds at that moment.
  const savedLink = () => service.state.room(ROOM_NUMBER).settings.toJSON().url_setting;
  const before = savedLink();
  await link.fill('https://127.0.0.1/mine.png');
  await save.click();
  const question = page.getByRole('dialog', { name: 'External image link' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  expect(savedLink()).toBe(before);
  // A path on the app's own server is saved without a question, unlike the link above.
  await link.fill('/uploadsRoom/tea.png');
  await save.click();
  await expect(page.getByText('Advanced settings saved')).toBeVisible();
  expect(savedLink()).toBe('/uploadsRoom/tea.png');
  await link.fill('https://127.0.0.1/mine.png');
  await save.click();
  await question.getByRole('button', { name: 'Save anyway' }).click();
  // Nothing on the page has been awaited since the click, so the value is polled. Above, the
  // success message had already shown that saving was finished.
  await expect.poll(savedLink).toBe('https://127.0.0.1/mine.png');
});

test('Enter leads through the text fields of a form to the selected choice, and does not submit it', async ({
  page,
}) => {
  await openPanel(page, 'Admins');
  await page.getByRole('button', { name: 'Add admin' }).click();
  const form = page.getByRole('dialog', { name: 'Add admin' });
  const name = form.getByRole('textbox', { name: 'Username' });
  const password = form.getByLabel('Password');
  const rank = form.getByRole('radio', { name: 'Admin', exact: true });
  // The rank is chosen first because Enter should lead from the password to the selected radio
  // button, not simply to the first one.
  await rank.check();
  await name.fill('Huda');
  await password.fill('secret');
  await name.focus();
  // An input method uses the key to finish a word.
  await name.dispatchEvent('keydown', { key: 'Enter', keyCode: 229 });
  await expect(name).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(password).toBeFocused();
  await expect(password).toHaveAttribute('enterkeyhint', 'next');
  // The second event is what a held-down key causes.
  await page.keyboard.down('Enter');
  await page.keyboard.down('Enter');
  await expect(rank).toBeFocused();
  // Both fields are filled in, so a submitted form could have been accepted and closed. The Save
  // button that is still there shows that Enter only moved the focus.
  await expect(form.getByRole('button', { name: 'Save' })).toBeEnabled();
});

test('a new admin has exactly the rights that the owner has selected', async ({
  page,
  browser,
  baseURL,
  service,
}) => {
  const noise = await TestClient.enter(service, 'Noise', ROOM_NUMBER);
  await openPanel(page, 'Admins');
  await page.getByRole('button', { name: 'Add admin' }).click();
  const form = page.getByRole('dialog', { name: 'Add admin' });
  await form.getByRole('textbox', { name: 'Username' }).fill('Huda');
  await form.getByLabel('Password').fill('abc');
  await form.getByRole('radio', { name: 'Admin', exact: true }).check();
  // The rights are cleared after the rank is chosen, because choosing "Admin" checks the rights of
  // that rank.
  for (const right of ['Ban device', 'Suspend', 'Mic turn', 'Clear text', tr('right_announce')]) {
    await form.getByRole('checkbox', { name: right }).uncheck();
  }
  await form.getByRole('button', { name: 'Save' }).click();
  // "abc" has three characters and is refused with a message that contains 4. The form keeps the
  // other entries, so only the password is filled in again.
  await expect(form.getByRole('alert')).toContainText('4');
  await form.getByLabel('Password').fill('secret');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('region', { name: 'Admins' }).getByText('Huda')).toBeVisible();

  const huda = await (await browser.newContext({ baseURL, hasTouch: true })).newPage();
  await openHome(huda, 'English');
  const login = await openLogin(huda, ROOM, 'Huda');
  // `enterAs` would choose "Registered" and fill in the password of a protected name. An account
  // that the owner has added belongs to the room, and uses the room password field.
  await login.getByRole('button', { name: 'Member' }).click();
  await login.getByRole('textbox', { name: 'Password (room)' }).fill('secret');
  await login.getByRole('textbox', { name: 'Password (room)' }).press('Enter');
  await expect(huda.getByRole('log', { name: 'Room chat' })).toBeVisible();

  await huda.getByRole('button', { name: /^Users/ }).click();
  const members = huda.getByRole('complementary', { name: 'Users' });
  await members.getByRole('button', { name: 'Noise' }).tap();
  const menu = huda.getByRole('dialog', { name: 'Noise' });
  // The pattern covers any button that starts with "Stop" or "Ban", whose rights were cleared
  // above. "Kick out" wasn't cleared and must still work.
  await expect(menu.getByRole('button', { name: /^(Stop|Ban)/ })).toHaveCount(0);
  await menu.getByRole('button', { name: 'Kick out' }).tap();
  expect((await noise.nextPush('ROOM_LEAVE')).data.reason).toBe('kicked');
});

test('an account added from outside the room starts with the rights of its rank, and loses rights only if its rank is lowered', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await signIn(page);
  await page.getByRole('tab', { name: 'Rooms' }).click();
  // The first room in the list has to be 1001, because the staff of that room is read below.
  await page.getByRole('listitem').getByRole('button', { name: 'Manage' }).first().click();
  await page.getByRole('tab', { name: 'Admins' }).click();
  await page.getByRole('button', { name: 'Add admin' }).click();
  // The locator has no name, so it fits the form for a new account, the menu of an existing one
  // and the form for editing it.
  const form = page.getByRole('dialog');
  const rank = (name: string) => form.getByRole('radio', { name, exact: true });
  const rights = form.getByRole('group', { name: 'Permissions' });
  const checkedRights = rights.getByRole('checkbox', { checked: true });
  await expect(rank('Member')).toBeChecked();
  await expect(checkedRights).toHaveCount(0);
  await rights.getByRole('checkbox', { name: tr('right_banDevice') }).check();
  await rights.getByRole('checkbox', { name: tr('right_entryLog') }).check();
  await rank('Admin').check();
  // "Admin" brings six rights, as the end of this test shows. One of the two that were checked by
  // hand is among them, so the total is 6 + 2 - 1 = 7.
  await expect(checkedRights).toHaveCount(7);
  // Going back to "Member" removes what "Admin" had added but keeps the two rights chosen by hand,
  // as the two ones in the saved `perms` show.
  await rank('Member').check();
  await form.getByRole('textbox', { name: 'Name' }).fill('Huda');
  await form.getByLabel('Password').fill('secret');
  await form.getByRole('button', { name: 'Save' }).click();
  const account = page.getByRole('button', { name: /^Huda/ });
  await expect(account).toContainText('Ban device');
  const huda = () => service.state.room('1001').staff.toJSON()[0];
  expect(huda()).toMatchObject({ name: 'Huda', type: 1, perms: '100000010000000' });

  await account.click();
  await form.getByRole('button', { name: tr('owner_edit_admin') }).click();
  await rank('Master').check();
  await form.getByRole('button', { name: 'Save' }).click();
  // Raising the rank from 1 to 4 leaves the saved rights as they were. The value is polled because
  // the account's button was already visible before saving.
  await expect.poll(huda).toMatchObject({ type: 4, perms: '100000010000000' });

  await account.click();
  await form.getByRole('button', { name: tr('owner_edit_admin') }).click();
  await rank('Member').check();
  await expect(checkedRights).toHaveCount(0);
  await rank('Master').check();
  // The form starts from the saved rights at each change of rank, not from the boxes last shown:
  // "Member" clears both, and "Master" brings both back.
  await expect(checkedRights).toHaveCount(2);
  await rank('Admin').check();
  await form.getByRole('button', { name: 'Save' }).click();
  // "Admin" is lower than "Master", so only the one right that also belongs to "Admin" remains.
  await expect.poll(huda).toMatchObject({ type: 2, perms: '100000000000000' });

  await account.click();
  await form.getByRole('button', { name: tr('owner_edit_admin') }).click();
  await rank('Member').check();
  await form.getByRole('button', { name: 'Save' }).click();
  await expect.poll(huda).toMatchObject({ type: 1, perms: '000000000000000' });
  await account.click();
  await form.getByRole('button', { name: tr('owner_edit_admin') }).click();
  await rank('Admin').check();
  // This account was saved without any rights, so the count is just the six that the rank brings.
  await expect(checkedRights).toHaveCount(6);
});

test('a banned user can return only after the owner has lifted the ban', async ({
  page,
  service,
}) => {
  const enter = () => TestClient.enter(service, 'Trouble', ROOM_NUMBER);
  const trouble = await enter();
  await openPanel(page, 'Login log');
  await page.getByRole('button', { name: /Trouble/ }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Ban device' }).tap();
  // The push shows that the ban has taken effect, so the next attempt to enter can't come too
  // early.
  await trouble.nextPush('ROOM_LEAVE');
  await expect(enter()).rejects.toThrow('BANNED');

  await page.getByRole('tab', { name: 'Bans' }).click();
  // Part of the name in lower case is enough to find the ban.
  await page.getByRole('searchbox').fill('troub');
  const ban = page.getByRole('button', { name: /Trouble/ });
  const unban = async () => {
    await ban.click();
    await page.getByRole('dialog').getByRole('button', { name: 'Unban' }).tap();
  };
  const { bans } = service.state.room(ROOM_NUMBER);
  const { find } = bans;
  // Makes the service act as if the ban were already gone while the page still lists it, as when
  // another administrator has been faster.
  bans.find = () => undefined;
  await unban();
  await expect(page.getByText('This ban no longer exists')).toBeVisible();
  await expect(ban).toBeFocused();
  // The method goes back onto the same object, so `this` is right when the service calls it.
  // Without this, the second attempt would fail like the first.
  bans.find = find;
  await unban();
  await expect(page.getByText(/The ban on .Trouble. was lifted/)).toBeVisible();
  await expect(page.getByText('No banned users')).toBeVisible();
  await (await enter()).disconnect();
});

test('a user who is kicked while the room settings are open is notified, and all dialogs close', async ({
  page,
  service,
}) => {
  const visitor = await TestClient.enter(service, 'Visitor', ROOM_NUMBER);
  await openPanel(page, 'Login log');
  await page.getByRole('button', { name: /Visitor/ }).click();
  // Makes sure that a dialog is open before the kick; otherwise the count of zero below would
  // prove nothing.
  await expect(page.getByRole('dialog')).toBeVisible();
  const room = service.state.room(ROOM_NUMBER);
  // Removes the owner directly in the service, so no second administrator is needed.
  room.remove(memberOf(service, ROOM_NUMBER, 'سلطان')!, 'kicked');
  await expect(page.getByRole('button', { name: 'Leave', exact: true })).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await visitor.disconnect();
});

test('an owner can ban a user with the option "Server-wide block", and lift the ban', async ({
  page,
  service,
}) => {
  const enter = (room: string) => TestClient.enter(service, 'Pest', room);
  await enter(ROOM_NUMBER);
  await openHome(page, 'English');
  await enterAs(page, ROOM, 'سلطان', 'owner');
  await (await openMenuOf(page, 'Pest')).getByRole('button', { name: 'Ban' }).tap();
  const form = page.getByRole('dialog', { name: /^Ban • .Pest/ });
  await form.getByText('Server-wide block').tap();
  await form.getByRole('button', { name: 'Ban' }).tap();
  await expect(page.getByText(/Ban applied • .Pest/)).toBeVisible();
  // These two lines fix the reach of the ban: the same user is refused in 2003 but still admitted
  // to 1003.
  await expect(enter(ROOM_NUMBER)).rejects.toThrow('BANNED');
  await (await enter('1003')).disconnect();

  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Room settings' }).click();
  await page.getByRole('tab', { name: 'Bans' }).click();
  const card = page.getByRole('button', { name: /^Pest/ });
  // The card names who imposed the ban, and shows only the last group of the address in digits.
  await expect(card).toContainText(/By .*سلطان.*•••\.•••\.•••\.\d+/);
  await card.click();
  await page.getByRole('dialog').getByRole('button', { name: 'Unban' }).tap();
  await expect(page.getByText('No banned users')).toBeVisible();
  await (await enter(ROOM_NUMBER)).disconnect();
});

test('two administrators see each other’s changes', async ({ page, browser, baseURL, service }) => {
  const noise = await TestClient.enter(service, 'Loud', ROOM_NUMBER);
  const master = await (await browser.newContext({ baseURL, hasTouch: true })).newPage();
  await openPanel(master, 'Settings', 'Dalia', 'master');
  await master.getByRole('tab', { name: 'Camera' }).click();
  // This choice stays unsaved on purpose. The owner's save must update the other setting on this
  // page without discarding it.
  await master.getByRole('radio', { name: 'Viewing disabled' }).check();

  await openPanel(page, 'Settings');
  await page.getByRole('tab', { name: 'Camera' }).click();
  await page.getByRole('radio', { name: 'Camera disabled' }).check();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(master.getByRole('radio', { name: 'Camera disabled' })).toBeChecked();
  await expect(master.getByRole('radio', { name: 'Viewing disabled' })).toBeChecked();

  await master.getByRole('tab', { name: 'Bans' }).click();
  await expect(master.getByText('No banned users')).toBeVisible();
  await page.getByRole('tab', { name: 'Login log' }).click();
  await page.getByRole('button', { name: /Loud/ }).click();
  // Clicks instead of tapping: a click is retried if the menu is still moving, while a tap could miss the
  // button.
  await page.getByRole('dialog').getByRole('button', { name: 'Ban device' }).click();
  await noise.nextPush('ROOM_LEAVE');
  // The Bans tab was already open and empty, so the new entry must appear there without a reload.
  await master.getByRole('button', { name: /Loud/ }).click();
  await master.getByRole('dialog').getByRole('button', { name: 'Unban' }).click();
  await page.getByRole('tab', { name: 'Reports' }).click();
  // The owner's report names Dalia, so the lifted ban is attributed to the person who lifted it.
  await expect(page.getByRole('button', { name: /Unban user.*Dalia/ })).toBeVisible();

  await page.getByRole('tab', { name: 'Admins' }).click();
  await page.getByRole('button', { name: /Dalia/ }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Edit admin' }).click();
  const form = page.getByRole('dialog', { name: 'Edit admin' });
  await expect(form.getByText(/^ID: \d+$/)).toBeVisible();
  // For existing accounts, only the server checks the name: the form doesn't, since they may already have it.
  const name = form.getByRole('textbox', { name: 'Username' });
  await name.fill('Master');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(form.getByRole('alert')).toContainText('This name can’t be used');
  // Keeping the account's own name is accepted, although the name is already taken by this very
  // account.
  await name.fill('Dalia');
  await form.getByRole('radio', { name: 'Member' }).check();
  await form.getByRole('button', { name: 'Save' }).click();
  // Dalia's settings are still open when her rank is lowered, so the page must react to the lost
  // right by itself.
  await expect(master.getByText('You do not have permission to manage this room')).toBeVisible();

  const dalia = memberOf(service, ROOM_NUMBER, 'Dalia')!;
  dalia.room!.remove(dalia, 'kicked');
  // `getByRole` ignores elements that are hidden from assistive technology, so this passes only
  // when the chat is exposed again after the kick.
  await expect(master.getByRole('log', { name: 'Room chat' })).toBeVisible();
});
