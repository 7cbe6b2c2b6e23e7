/*
 * Opens the app from a plain HTTP origin, where browsers withhold features that are reserved for
 * secure pages, and checks that the rest still works and that the user is told what is missing.
 * The `baseURL` fixture runs a gateway for such an origin during each test, and the pages open
 * relative to it. While the page is driven like a user would do it, `service` and `TestClient`
 * give access to the server's state and act as a second person in the room.
 */
import { TestClient } from '../../service/test_client';
import { enterRoom, expect, openHome, reload, test, tr } from './app';
import { startGateway } from './built_gateway';

test.use({
  baseURL: async ({ service }, use) => {
    const options = { serviceUrl: service.url };
    // The public origin contains the port, which is known only once a gateway is listening. So a
    // first gateway is started just to learn a port, and has to be closed before the second one
    // can listen on the same port.
    const first = await startGateway(options);
    await first.close();
    const { port } = new URL(first.url);
    const origin = `http://plain.test:${port}`;
    const gateway = await startGateway({
      ...options,
      port: Number(port),
      publicOrigins: [origin],
    });
    // `use` returns when the test has ended, so the gateway is closed only after that.
    await use(origin);
    await gateway.close();
  },
});

test('without HTTPS, users can chat, sign in and buy, and see why other features are missing', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  const open = (name: string) => page.getByRole('navigation').getByRole('button', { name }).click();
  await open('Dashboard');
  await expect(page.getByText(tr('staying_needs_https'))).toBeVisible();
  await page.getByText('Sign in with password').click();
  await page.getByRole('textbox', { name: 'Email' }).last().fill('dalia@example.com');
  await page.getByRole('textbox', { name: 'Password' }).fill('dalia-1234');
  await page.getByRole('button', { name: 'Enter' }).click();
  await page.getByRole('button', { name: tr('panel_settings') }).click();
  await page.getByRole('button', { name: 'Set up a 6-digit PIN' }).click();
  await expect(page.getByText(tr('needs_https'))).toBeVisible();

  await open('Store');
  await page.getByRole('button', { name: 'Buy with coins' }).first().click();
  await page.getByRole('textbox', { name: 'Protected name' }).fill('Sunlight');
  await page.getByRole('button', { name: tr('store_continue') }).click();
  await expect(page.getByRole('dialog')).toContainText(/Password: \d{6}/);
  await page.getByRole('button', { name: 'OK' }).click();

  await reload(page);
  await enterRoom(page, 'Damascus Café', 'Visitor');
  await expect(page.getByText(tr('voices_need_https'))).toBeVisible();
  await page.getByRole('textbox', { name: /message/ }).fill('Good evening');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await expect(page.getByRole('log').getByText('Good evening')).toBeVisible();
  // Takes the first member of the room, whoever it is, so it has to run before Omar enters.
  const [visitor] = service.state.room('2001').members.values();
  expect(visitor!.origin.device).toMatch(/^kq_/);

  // Without HTTPS, the page can't save messages, so the server keeps them until they have been read.
  const omar = await TestClient.enter(service, 'Omar', '2001');
  await omar.request('DM_SEND', { toNameId: visitor!.nameId, text: 'a secret' });
  const unread = page.getByRole('button', { name: /^1 unread private/ });
  await expect(unread).toBeVisible();
  // The message hasn't been opened yet, so it must still be there as unread after the page has
  // lost its memory.
  await reload(page);
  await enterRoom(page, 'Damascus Café', 'Visitor');
  await unread.tap();
  await page.getByRole('main').getByRole('button', { name: /Omar/ }).first().tap();
  await expect(page.getByRole('log').getByText('a secret')).toBeVisible();
  await omar.disconnect();
});

test('if an update has removed a screen, the user is warned that a restart would leave the room', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Damascus Café', 'Visitor');
  const [visitor] = service.state.room('2001').members.values();
  const omar = await TestClient.enter(service, 'Omar', '2001');
  // The private message gives the user something to lose, as the warning below mentions private
  // conversations.
  await omar.request('DM_SEND', { toNameId: visitor!.nameId, text: 'a secret' });
  await expect(page.getByRole('button', { name: /^1 unread private/ })).toBeVisible();
  // The code of the games screen is a file of its own. The route has to be set before the screen
  // is opened, so that loading the file fails as if it no longer existed.
  await page.route('**/bundle/all_games-*', (route) => route.fulfill({ status: 404 }));
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('button', { name: 'Games' }).click();
  const screen = page.getByRole('main').last();
  await expect(screen).toContainText('Kestro has been updated');
  await expect(screen).toContainText(tr('new_start_leaves_room'));
  await expect(screen).toContainText('Your private conversations will be deleted');
  await screen.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('log', { name: 'Room chat' })).toBeVisible();
  await omar.disconnect();
});

test('without HTTPS, a link to a room opens its entry dialog', async ({ page }) => {
  await page.goto('/?room=2001');
  await page.getByRole('button', { name: 'English' }).click();
  await expect(page.getByRole('dialog', { name: 'Damascus Café' })).toBeVisible();
});
