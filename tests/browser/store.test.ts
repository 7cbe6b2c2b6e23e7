/*
 * Tests buying and renewing in the store, and managing names and rooms from the dashboard, against
 * a service whose state the tests can read directly. Many of them set service.replies.intercept to
 * steer single replies: undefined leaves a reply as it is, a string replaces it, and null makes it
 * get lost. The page's texts are then compared with the service's accounts, wallets and rooms, so
 * that both sides must agree on what was paid or changed.
 */
import type { Locator, Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { expect, memberOf, openHome, openPage, reload, signIn, test, tr } from './app';

/** Touches the element for this many milliseconds. */
async function press(page: Page, target: Locator, milliseconds: number) {
  // The box is null if the element isn't visible, and the destructuring then throws. The finger
  // lands 20 px inside the upper left corner, so the target has to be larger than that and within
  // the viewport.
  const { x, y } = (await target.boundingBox())!;
  // Playwright's own tap can't be held down, so the touch is sent through the DevTools protocol,
  // which exists only in Chromium.
  const finger = await page.context().newCDPSession(page);
  const touchPoints = [{ x: x + 20, y: y + 20 }];
  await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
  await page.waitForTimeout(milliseconds);
  // The list of points is empty because no finger is left on the screen.
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await finger.detach();
}

async function orderName(page: Page, nickname: string) {
  // Orders the first product listed and returns right after submitting, so callers have to wait
  // for the result themselves.
  await openPage(page, 'Store');
  await page.getByRole('button', { name: 'Buy with coins' }).first().click();
  await page.getByRole('textbox', { name: 'Protected name' }).fill(nickname);
  await page.getByRole('button', { name: tr('store_continue') }).click();
}

test('a name is paid for only once if the first reply was lost, and can be used to enter a room', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await signIn(page, 'dalia');
  // Computed before the first order, so it stands for exactly one payment of 150 coins. The same
  // text is expected again after the repeated orders, where a second payment would lower the
  // balance further.
  const paid = `Current balance: ${service.state.accounts.ownerOf(102)!.wallet.coins - 150} coins`;
  // Only the reply is lost. The service still carries out the order, as the reduced balance below
  // shows.
  service.replies.intercept = async (request) => (request.endsWith('/redeem') ? null : undefined);
  await orderName(page, 'Moonlight');
  // The message depends on what is typed now: the same name repeats the unanswered order, while
  // another name would be paid for in addition to it.
  for (const [typed, message] of [
    ['Moonlight', tr('order_unanswered')],
    ['Sunlight', tr('paid_besides')],
  ] as const) {
    await page.getByRole('textbox', { name: 'Protected name' }).fill(typed);
    await expect(page.getByRole('alert')).toContainText(message);
  }
  await expect(page.getByText(paid)).toBeVisible();
  service.replies.intercept = async () => undefined;
  // The system may also kill the page before the user has read the result.
  const results: string[] = [];
  // Both rounds reload the page and repeat the order, so the result can't come from what the page
  // kept in memory.
  for (const _ of [1, 2]) {
    await reload(page);
    await expect(page.locator('#opening')).toBeHidden();
    await orderName(page, 'Moonlight');
    const dialog = page.getByRole('dialog').filter({ hasText: /Password: \d{6}/ });
    // No description, so that screen readers don't announce the password, which an open microphone would pick up.
    await expect(dialog).toHaveAccessibleDescription('');
    await expect(dialog).toContainText(tr('order_repeated'));
    results.push(await dialog.innerText());
  }
  // The texts include the six-digit password, so a repeated order has to return the first result
  // instead of creating a new password.
  expect(results[0]).toBe(results[1]);
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByText(paid)).toBeVisible();

  await openPage(page, 'Dashboard');
  await page.getByRole('tab', { name: 'Names' }).click();
  await page.getByRole('button', { name: tr('panel_manage_all') }).click();
  // On some phones, a long press triggers no contextmenu event.
  await page.evaluate(() =>
    addEventListener('contextmenu', (event) => event.stopImmediatePropagation(), true),
  );
  const name = page.getByRole('button', { name: /^M Moonlight/ });
  // Held for 800 ms, the name is selected instead of opened.
  await press(page, name, 800);
  await expect(page.getByText('Selected: 1')).toBeVisible();
  // While a name is selected, a short touch takes back the selection. Only after that does the
  // click below open the name.
  await press(page, name, 50);
  await expect(page.getByText('Selected: 1')).toBeHidden();
  await page.getByRole('button', { name: /^M Moonlight/ }).click();
  await page.getByRole('button', { name: tr('names_use') }).click();
  await expect(page.getByText(/You will enter as .Moonlight/)).toBeVisible();
  await page.goBack();
  await openPage(page, 'Rooms');
  await page.getByRole('button', { name: /^All/ }).click();
  await page.getByRole('article', { name: 'Damascus Café' }).getByRole('button').first().click();
  const login = page.getByRole('dialog', { name: 'Damascus Café' });
  await expect(login.getByRole('textbox', { name: 'Nickname' })).toHaveValue('Moonlight');
  await login.getByRole('button', { name: 'Enter' }).click();
  await expect(page.getByRole('log', { name: 'Room chat' })).toBeVisible();
  expect(memberOf(service, '2001', 'Moonlight')).toBeDefined();
  // The name comes from the account without its password, which is needed to edit the profile.
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Edit profile' }).click();
  await expect(page.getByText(tr('name_password_needed'))).toBeVisible();
});

test('if the reply to an order is lost, the user is told even after closing the form, and warned before a second order', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await signIn(page, 'dalia');
  // The promise's executor runs at once, so loseReply already has its real function when the test
  // calls it. Until then the order stays unanswered, which leaves time to change the name and
  // close the form.
  let loseReply = () => {};
  const lostReply = new Promise<null>((resolve) => {
    loseReply = () => resolve(null);
  });
  service.replies.intercept = async (request) =>
    request.endsWith('/redeem') ? lostReply : undefined;
  await orderName(page, 'Moonlight');
  const name = page.getByRole('textbox', { name: 'Protected name' });
  await name.fill('Sunlight');
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(name).toBeHidden();
  // The reply is lost only after the form has disappeared, so the message has to be shown outside
  // of it.
  loseReply();
  await expect(page.getByText(tr('order_unanswered'))).toBeVisible();

  await page.getByRole('button', { name: 'Buy with coins' }).first().click();
  // Waits until the form can be used. Otherwise the warning might be missing just because the form
  // isn't ready.
  await expect(page.getByRole('button', { name: tr('store_continue') })).toBeEnabled();
  const warning = page.getByText(tr('paid_besides'));
  // Until a name is entered, the user may still be about to repeat the same order.
  await expect(warning).toBeHidden({ timeout: 1000 });
  await name.fill('Sunlight');
  await expect(warning).toBeVisible();
});

test('an order shows the current price, or says that the price may have changed', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await signIn(page);
  await openPage(page, 'Store');
  await page.getByRole('tab', { name: 'Names' }).click();
  const buy = page.getByRole('button', { name: 'Buy with coins' }).first();
  await expect(page.getByRole('article').first()).toContainText('150 coins');
  const product = service.state.store.products.find(({ id }) => id === 'name-vip');
  // A changed copy, so the service's own product keeps its price. The list has already shown 150
  // coins, and 500 can only come from a catalogue requested for the order.
  const products = [{ ...product, plans: { m1: 500 } }];
  // The interceptor reads this variable at each request, so setting it to null below makes the
  // next catalogue get lost. The order then can't confirm its price and has to say so.
  let catalogue: string | null = JSON.stringify({ ok: true, data: { products } });
  service.replies.intercept = async (request) =>
    request.endsWith('/service-catalog') ? catalogue : undefined;
  await buy.click();
  const order = page.getByRole('dialog');
  await expect(order).toContainText('500 coins');
  await order.getByRole('button', { name: 'Cancel' }).click();
  catalogue = null;
  await buy.click();
  await expect(order).toContainText('may have changed');
});

test('text typed into an order form stays if the list of rooms to choose from loads afterwards', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await signIn(page);
  let sendRooms = () => {};
  const roomsAllowed = new Promise<void>((resolve) => {
    sendRooms = resolve;
  });
  service.replies.intercept = async (request) => {
    // Holds back every list of rooms until sendRooms is called, then lets the real reply through.
    // It must be in place before the store is opened.
    if (request.endsWith('/rooms')) await roomsAllowed;
    return undefined;
  };
  await openPage(page, 'Store');
  await page.getByRole('tab', { name: 'Roots' }).click();
  await page.getByRole('button', { name: 'Buy with coins' }).first().click();
  const number = page.getByLabel('Room number');
  await number.fill('30');
  // Starts waiting before the reply is released, so that it can't be missed. The address is
  // decoded because the path in it may be percent-encoded.
  const rooms = page.waitForResponse((reply) => decodeURIComponent(reply.url()).endsWith('/rooms'));
  sendRooms();
  await rooms;
  // Filling in another field once the list has arrived gives the form an occasion to replace the
  // number, which must not happen.
  await page.getByLabel('Root name').fill('Guard');
  await expect(number).toHaveValue('30');
  await page.getByRole('button', { name: 'Cancel' }).click();
  // The list is shown if nothing was typed.
  await page.getByRole('button', { name: 'Buy with coins' }).first().click();
  // Checks only for presence, since the options of a closed list don't count as visible.
  await expect(number.getByRole('option', { name: /^1001/ })).toBeAttached();
});

test('renewing extends the selected item instead of buying a new one, and updates the account', async ({
  page,
  service,
}) => {
  // These are the service's live objects, not copies, so their sizes and the coins can be read
  // again after each payment.
  const { names, rooms, wallet } = service.state.accounts.ownerOf(101)!;
  await openHome(page, 'English');
  await signIn(page);
  // Expects the store to be open for a renewal already. The dialog is found by the name of the
  // owned item, which proves that the order is for the selected one. Clicking the message at the
  // end clears it away, so that the next call doesn't take it for its own.
  const pay = async (owned: string) => {
    await expect(page.getByText('Service to renew')).toBeVisible();
    await page.getByRole('article').first().getByRole('button', { name: 'Renew' }).click();
    const order = page.getByRole('dialog').filter({ hasText: owned });
    await order.getByRole('button', { name: 'Renew' }).click();
    await expect(page.getByText(/extended the service/)).toBeVisible();
    await page.getByText(/extended the service/).click();
  };
  await page.getByRole('tab', { name: 'Rooms' }).click();
  // Locators are evaluated anew at each use. After the renewal no room is marked as expired, so
  // the same locator finds nothing.
  const room = page.getByRole('listitem').filter({ hasText: 'Expired' });
  await room.getByRole('button', { name: 'Renew' }).click();
  await pay(service.state.room('1003').init.nameEn);
  // There are still two rooms, so none was bought. Renewing the name later takes the coins from
  // 1200 to 1050, again without adding a name.
  expect([rooms.size, wallet.coins]).toEqual([2, 1200]);
  await expect(page.getByRole('button', { name: tr('store_buy_room') }).first()).toBeVisible();
  await openPage(page, 'Dashboard');
  await expect(room).toHaveCount(0);

  await page.getByRole('tab', { name: 'Names' }).click();
  await page.getByRole('button', { name: tr('panel_manage_all') }).click();
  const name = page.getByRole('button', { name: /نورة/ }).first();
  const renewName = async () => {
    await name.click();
    await page.getByRole('button', { name: 'Renew now' }).click();
  };
  // Other products would buy a new name, so they are listed after the one that renews this name.
  const vip = service.state.store.products.find(({ id }) => id === 'name-vip');
  // At first the catalogue has only a product with another id, so the page has to say that this
  // renewal isn't sold.
  let products = [{ ...vip, id: 'name-plain' }];
  service.replies.intercept = async (request) =>
    request.endsWith('/service-catalog')
      ? JSON.stringify({ ok: true, data: { products } })
      : undefined;
  await renewName();
  await expect(page.getByText(tr('renewal_not_sold'))).toBeVisible();
  await expect(page.getByRole('button', { name: 'Buy with coins' })).toBeEnabled();
  await page.goBack();
  // The matching product comes last in the catalogue, but pay uses the first article shown, so
  // this passes only if the page moves it to the front.
  products = [...products, { ...vip, id: 'name-vip' }];
  await renewName();
  await pay('نورة');
  expect([names.size, wallet.coins]).toEqual([2, 1050]);
  await page.goBack();
  await expect(name).toContainText('42');
  await name.click();
  await expect(page.getByRole('button', { name: tr('names_use') })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Renew now' })).toHaveCount(0);
});

test('from outside the room, the owner can mute and ban a user, lift the ban, and change the room’s lock', async ({
  page,
  service,
}) => {
  const guest = await TestClient.enter(service, 'Noisy', '1001');
  await openHome(page, 'English');
  await signIn(page);
  await page.getByRole('tab', { name: 'Rooms' }).click();
  await page.getByRole('listitem').getByRole('button', { name: 'Manage' }).first().click();
  const panel = page.getByRole('main', { name: 'Room management' });
  // The second click on a button of the same name confirms the action. The names must match
  // exactly, since a loose search for Ban would also find Unban.
  const act = async (action: string) => {
    await panel.getByRole('button', { name: /^Noisy/ }).click();
    await page.getByRole('button', { name: action, exact: true }).click();
    await page.getByRole('button', { name: action, exact: true }).click();
  };
  await panel.getByRole('tab', { name: tr('owner_present') }).click();
  await expect(
    panel.getByRole('heading', { name: `${tr('owner_present_now')} (2)` }),
  ).toBeVisible();
  await act('Mute');
  // Waiting for the push shows that the action has reached the user in the room, not just the
  // owner's page.
  await guest.nextPush('ROOM_MOD_EVENT', ({ action }) => action === 'mute');
  await expect(panel.getByRole('button', { name: /^Noisy.*Writing muted/ })).toBeVisible();
  await act('Ban');
  await guest.nextPush('ROOM_LEAVE');
  await expect(panel.getByRole('button', { name: /^Noisy/ })).toHaveCount(0);

  await panel.getByRole('tab', { name: 'Settings' }).click();
  const lock = panel.getByRole('button', { name: /^Room lock/ });
  await lock.click();
  await page.getByRole('radio', { name: 'Entry approval gate' }).check();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(lock).toContainText(/Room entry: .Entry approval gate/);
  // The service stores the choice as 'door', so this checks the saved setting apart from its label
  // on the page.
  expect(service.state.room('1001').settings.lock).toBe('door');
  service.state.room('1001').changeSettings('advanced', { room_look_set: '0' });

  await panel.getByRole('tab', { name: 'Bans' }).click();
  await expect(panel.getByRole('heading', { name: 'Banned from the room (1)' })).toBeVisible();
  await panel.getByRole('button', { name: /^Noisy/ }).click();
  await page.getByRole('button', { name: /^Unban/ }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Unban', exact: true }).click();
  await expect(panel.getByRole('button', { name: /^Noisy/ })).toHaveCount(0);
  // Entering again under the same name shows that the service itself has lifted the ban, not just
  // removed it from the list.
  await (await TestClient.enter(service, 'Noisy', '1001')).disconnect();
  await guest.disconnect();
});
