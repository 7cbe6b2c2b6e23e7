/*
 * Checks the menu of a member and the menu of the room, and follows their actions to the result.
 * Moderation is watched on two pages, since it must also reach the user concerned. For gifts, the
 * page is the sender, a TestClient is the receiver, and the coins are read directly from the state
 * of the service. Dialogs lie on the browser history, so several steps close them by going back.
 */
import { TestClient } from '../../service/test_client';
import { enterAs, enterRoom, expect, openHome, openMenuOf, test } from './app';

const ROOM = 'English Practice';
const ROOM_NUMBER = '2003';

test('a moderator mutes a user, then kicks them out with two taps', async ({
  page,
  browser,
  baseURL,
}) => {
  await openHome(page, 'English');
  await enterAs(page, ROOM, 'Karim', 'admin');
  // A context of its own keeps the guest's storage apart from the moderator's, so both can be
  // signed in as different users.
  const guest = await (await browser.newContext({ baseURL, hasTouch: true })).newPage();
  await openHome(guest, 'English');
  await enterRoom(guest, ROOM, 'Trouble');
  const shout = async () => {
    await guest.getByRole('textbox').fill('BUY NOW');
    await guest.getByRole('button', { name: 'Send' }).click();
  };
  await shout();
  await expect(page.getByRole('log').getByText('BUY NOW')).toBeVisible();

  await (await openMenuOf(page, 'Trouble')).getByRole('button', { name: 'User information' }).tap();
  const information = page.getByRole('dialog', { name: 'User information' });
  await expect(information).toContainText('Current connection information inside the room.');
  await page.goBack();

  const menu = await openMenuOf(page, 'Trouble');
  // A moderator of this rank gets no ban button, only milder actions.
  await expect(menu.getByRole('button', { name: 'Ban' })).toHaveCount(0);
  await menu.getByRole('button', { name: 'Stop' }).tap();
  const stop = page.getByRole('dialog', { name: /^Stop • .Trouble/ });
  await stop.getByRole('button', { name: 'Stop' }).tap();
  await expect(page.getByText(/Stop applied • .Trouble/)).toBeVisible();
  // The same message is sent again after muting, and this time the guest must be told why it is
  // refused.
  await shout();
  await expect(guest.getByText('You are muted in this room')).toBeVisible();

  await (await openMenuOf(page, 'Trouble')).getByRole('button', { name: 'Kick out' }).tap();
  await expect(guest.getByText('You have been removed from the room')).toBeVisible();
});

test('a gift arrives, and is paid for only once even after a double tap', async ({
  page,
  service,
}) => {
  const { wallet } = service.state.accounts.ownerOf(104)!;
  // The balance expected after one gift of 20 coins. If the double tap paid twice, it would be 20
  // coins lower and the checks below would fail.
  const left = wallet.coins - 20;
  const karim = await TestClient.enterAs('admin', service, ROOM_NUMBER);
  await karim.request('ROOM_SELF_STATE', { action: 'camera_on', value: true });
  await openHome(page, 'English');
  await enterAs(page, ROOM, 'نورة', 'member');
  const openGifts = async () => {
    const menu = await openMenuOf(page, 'Karim');
    // The camera comes first, because it is live.
    await expect(menu.getByRole('listitem')).toContainText([
      /Watch camera/,
      /View profile/,
      /gift/,
    ]);
    await menu.getByRole('button', { name: 'Send gift' }).tap();
    return page.getByRole('dialog', { name: /^Send gift • .Karim/ });
  };
  const gifts = await openGifts();
  await gifts.getByRole('button', { name: /^Send/ }).dblclick();
  await expect(page.getByText(/Gift sent to .Karim/)).toBeVisible();
  // The event on Karim's connection shows that the gift arrived, and from whom.
  const { data } = await karim.nextPush('GIFT_EVENT');
  expect(data).toMatchObject({ giftCode: 'gift000', sender: { nickname: 'نورة' } });

  // The locator from the first opening is used again below, because it finds the new dialog by its
  // name.
  await openGifts();
  await expect(gifts).toContainText(`Your balance: ${left} coins`);
  await gifts.getByRole('radio', { name: /King/ }).check();
  await gifts.getByRole('button', { name: /^Send/ }).tap();
  await expect(gifts.getByRole('alert')).toContainText('Your balance is insufficient');
  // A refused payment must keep the dialog and the choice, so that the user needn't start again.
  await expect(gifts.getByRole('radio', { name: /King/ })).toBeChecked();

  await karim.disconnect();
  // Waits until the service has removed Karim and only the page's user is left. If the gift were
  // sent earlier, it could still reach him.
  await expect.poll(() => service.state.room(ROOM_NUMBER).members.size).toBe(1);
  await gifts.getByRole('radio', { name: /Rose/ }).check();
  await gifts.getByRole('button', { name: /^Send/ }).tap();
  await expect(gifts.getByRole('alert')).toContainText('The user list changed');
  // Neither the unaffordable gift nor the one to an absent user may cost anything.
  expect(wallet.coins).toBe(left);
});

test('the room menu can be closed in several ways, and has a button to leave the room', async ({
  page,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, ROOM, 'Falcon');
  const button = page.getByRole('button', { name: 'Menu' });
  const menu = page.getByRole('dialog', { name: 'Menu' });
  // The back button, the Escape key and a tap beside the menu must all do the same, and return the
  // focus to the button that opened it.
  for (const close of [
    () => page.goBack(),
    () => page.keyboard.press('Escape'),
    () => page.touchscreen.tap(30, 700),
  ]) {
    await button.click();
    await expect(menu).toBeVisible();
    await close();
    await expect(menu).toBeHidden();
    await expect(button).toBeFocused();
  }
  await button.click();
  await menu.getByRole('button', { name: 'Status' }).tap();
  // Going back from the status dialog leads to the room menu and not to the chat, so the next
  // button is found there.
  await page.goBack();
  await menu.getByRole('button', { name: 'Exit room' }).tap();
  await page.getByRole('dialog').getByRole('button', { name: 'Leave' }).tap();
  await expect(page.getByRole('main', { name: 'Rooms' })).toBeVisible();
});
