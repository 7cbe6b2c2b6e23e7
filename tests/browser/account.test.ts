/*
 * Checks in a real browser how an account is opened, locked and left: by code, password, PIN or
 * fingerprint, and across several tabs and phones. The helpers bring the app into a common
 * starting state, above all signed in and locked after a restart. Some tests reach into the
 * running service to end sessions or hold back replies, since the page alone can't produce these
 * moments. Tabs of one browser context share their storage and thus the account, while a new
 * context acts as another phone.
 */
import type { Page } from '@playwright/test';
import type { RunningService } from '../../service/service';
import {
  accountNumber,
  expect,
  fillInSignIn,
  memberOf,
  openHome,
  openLogin,
  openPage,
  reload,
  signIn,
  test,
  tr,
} from './app';

/**
 * Opens the settings and presses the entries in the given order. A page with the settings button
 * has to be showing.
 */
async function choose(page: Page, ...entries: string[]) {
  await page.getByRole('button', { name: tr('panel_settings') }).click();
  for (const name of entries) await page.getByRole('button', { name }).click();
}

/**
 * Both fields get the same PIN. The caller must be signed in and on a page that offers the
 * settings.
 */
async function setPin(page: Page, pin: string) {
  await choose(page, 'Set up a 6-digit PIN');
  await page.getByLabel('New PIN').fill(pin);
  await page.getByLabel('Confirm PIN').fill(pin);
  await page.getByRole('button', { name: 'Save' }).click();
  // Callers reload right after this, so it waits until the dialog has closed after saving.
  await expect(page.getByRole('dialog')).toHaveCount(0);
}

/** Signs in, sets the PIN 246800, and restarts the app, which locks the account. */
async function openWithLockedAccount(page: Page) {
  // The order is fixed: setting a PIN needs a signed-in account, and the reload then makes the app
  // ask for that PIN.
  await openHome(page, 'English');
  await signIn(page);
  await setPin(page, '246800');
  await reload(page);
}

/** Ends the sessions of the account that `signIn` uses, without notifying the app. */
function endSessions(service: RunningService) {
  const { accountSessions, accounts } = service.state;
  // The account is found by its protected name 101, the same name that the tests below expect in
  // the login and in the room.
  const { accountId } = accounts.ownerOf(101)!;
  for (const session of accountSessions.of(accountId)) accountSessions.end(session);
}

/** The keys of all encrypted entries that the browser has stored. */
const encryptedKeys = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<string[]>((resolve, reject) => {
        // Opening without a version number uses the existing version, so this check doesn't
        // trigger an upgrade of the app's database.
        const opening = indexedDB.open('kestro');
        opening.onerror = reject;
        opening.onsuccess = () => {
          // Reads the keys alone, since the test needs to know which entries exist and not what
          // they contain.
          const keys = opening.result.transaction('entries').objectStore('entries').getAllKeys();
          keys.onsuccess = () =>
            resolve(keys.result.map(String).filter((key) => key.startsWith('secret/')));
        };
      }),
  );

test('a new user can sign in by code, and lock and unlock the page; signing out deletes all secrets', async ({
  page,
  mails,
}) => {
  await openHome(page, 'English');
  await openPage(page, 'Dashboard');
  await page.getByRole('textbox', { name: 'Email' }).first().fill(' Amal@Example.com');
  await page.getByRole('button', { name: 'Send sign-in code' }).click();
  const code = page.getByRole('dialog').getByRole('textbox');
  // Five digits are one too few, so the form must answer with an alert about the 6-digit code.
  await code.fill('12345');
  await code.press('Enter');
  await expect(page.getByRole('alert')).toContainText('6-digit');
  // The system kills the page while the user looks for the code. Afterwards, the user postpones entering it.
  await reload(page);
  await openPage(page, 'Dashboard');
  // The request for a code has to survive the reload: the dialog opens again and still knows the
  // address.
  await expect(page.getByRole('dialog')).toContainText('amal@example.com');
  await page.goBack();
  // After the dialog was dismissed, the page offers this button as the way back to entering the
  // code.
  await page.getByRole('button', { name: /^Enter the code sent to .amal@example.com/ }).click();
  // Takes the first six digits in a row from the mail to this address. If no such mail was sent,
  // the test fails here.
  await code.fill(/\d{6}/.exec(mails.find(({ to }) => to === 'amal@example.com')!.text)![0]);
  await page.getByRole('button', { name: 'Verify' }).click();
  await expect(page.getByRole('heading', { name: /^Hello .amal/ })).toBeVisible();

  // The checks so far covered the sign-in. From here on the account has a PIN, so the next reload
  // locks it.
  await setPin(page, '135790');
  await reload(page);
  await openPage(page, 'Dashboard');
  const lock = page.getByRole('dialog', { name: 'Unlock Kestro' });
  await expect(lock).toBeVisible();
  // Going back from the lock must lead to the list of rooms, and not to the dashboard behind it.
  await page.goBack();
  await expect(lock).toBeHidden();
  await expect(page.getByRole('main', { name: 'Rooms' })).toBeVisible();

  await openPage(page, 'Dashboard');
  // Differs from the right PIN in the last digit alone. The dialog must stay open, because the
  // next attempt uses the same field.
  await lock.getByLabel('PIN').fill('135791');
  await lock.getByRole('button', { name: 'Unlock', exact: true }).click();
  await expect(lock.getByRole('alert')).toHaveText('Wrong PIN');
  await lock.getByLabel('PIN').fill('135790');
  await lock.getByRole('button', { name: 'Unlock', exact: true }).click();
  await expect(page.getByRole('heading', { name: /^Hello .amal/ })).toBeVisible();
  // Makes sure that there are secrets before signing out. Otherwise, the empty list at the end
  // would prove nothing.
  expect(await encryptedKeys(page)).toHaveLength(2);

  await choose(page, 'Sign out');
  await expect(page.getByRole('button', { name: 'Send sign-in code' })).toBeVisible();
  // Polls because the entries may be deleted slightly after the sign-in page has appeared.
  await expect.poll(() => encryptedKeys(page)).toEqual([]);
});

test('the dashboard loads automatically once the service is back', async ({ page }) => {
  await openHome(page, 'English');
  await signIn(page);
  // The button serves as the sign that loading has failed. The test doesn't press it, because it
  // has to disappear by itself.
  const retry = page.getByRole('main').getByRole('button', { name: 'Retry' });
  // After a reload, the dashboard is empty; after switching pages, it still shows old data.
  for (const leave of [() => reload(page), () => openPage(page, 'Rooms')]) {
    // Blocks the requests to the service that match this pattern, while the files of the app still
    // load. The block has to be in place before the page is left, so that no request gets through
    // early.
    await page.route('**/tunnel/http?*', (route) => route.abort());
    await leave();
    await openPage(page, 'Dashboard');
    // The failure must be visible before the requests are allowed again; otherwise the test could
    // pass without any failed attempt.
    await expect(retry).toBeVisible();
    await page.unrouteAll();
    await expect(retry).toHaveCount(0);
  }
});

test('a user whose session is ended from another phone is signed out, but their order form keeps its text', async ({
  page,
  browser,
  baseURL,
}) => {
  // A separate context has its own storage, so signing in there creates a second session of the
  // same account.
  const otherPhone = await (await browser.newContext({ baseURL })).newPage();
  await openHome(otherPhone, 'English');
  await signIn(otherPhone);
  // Opens an order form in the store, which covers a page of the account.
  const orderRoot = async () => {
    await otherPhone.getByRole('tab', { name: 'Roots' }).click();
    await otherPhone.getByRole('button', { name: tr('panel_manage_all') }).click();
    await otherPhone.getByRole('button', { name: 'Buy a root' }).click();
    await otherPhone.getByRole('button', { name: 'Buy with coins' }).first().click();
  };
  const rootName = otherPhone.getByRole('textbox', { name: 'Root name' });
  await orderRoot();
  await rootName.fill('Guard');
  await otherPhone.getByRole('textbox', { name: 'Root password' }).fill('123456');
  await openHome(page, 'English');
  // This is the second sign-in to the account, so the list of devices on this page also contains
  // the session of the other phone.
  await signIn(page);
  await page.getByRole('button', { name: tr('panel_view_profile') }).click();
  await page.getByText(tr('profile_center_devices'), { exact: true }).click();
  // A click on a locator fails if several elements match. This step therefore also checks that
  // just one session in the list can be ended.
  await page.getByRole('button', { name: tr('profile_center_device_end') }).click();
  await expect(page.getByText(tr('profile_center_device_ended'))).toBeVisible();
  // Continuing with the order makes the other phone use its ended session.
  await otherPhone.getByRole('button', { name: tr('store_continue') }).click();
  // The session may still be valid: a server that is starting rejects it, too.
  await expect(otherPhone.getByRole('alert')).toContainText(tr('account_session_doubted'));
  await expect(otherPhone.getByText('Your session has ended')).toBeVisible({ timeout: 30_000 });
  // The order form has to close as well, since it would cover the sign-in page.
  await expect(otherPhone.getByRole('dialog')).toHaveCount(0);
  await otherPhone.getByRole('button', { name: 'Sign in', exact: true }).click();
  await expect(otherPhone.getByRole('button', { name: 'Send sign-in code' })).toBeVisible();
  await signIn(otherPhone);
  await orderRoot();
  // Only the name is checked after the return; the test makes no statement about the password
  // field.
  await expect(rootName).toHaveValue('Guard');
});

test('a fingerprint unlocks the app; otherwise the user can enter the PIN or continue as a guest', async ({
  page,
  gateway,
}) => {
  // The virtual authenticator takes the place of a fingerprint sensor. With `isUserVerified` set,
  // it confirms the user without any input.
  const phone = await page.context().newCDPSession(page);
  await phone.send('WebAuthn.enable');
  const { authenticatorId } = await phone.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      transport: 'internal',
      hasResidentKey: true,
      hasUserVerification: true,
      isUserVerified: true,
    },
  });
  // Browsers don't support WebAuthn on IP addresses.
  const home = gateway.url.replace('127.0.0.1', 'localhost');
  // Opens the address itself instead of calling `openHome`, because the page has to run under the
  // host name `localhost`.
  await page.goto(home);
  await page.getByRole('dialog').getByRole('button', { name: 'English' }).click();
  await signIn(page);
  await setPin(page, '246800');
  await choose(page, 'Turn on fingerprint or face');
  await expect(page.getByText('Biometric unlock enabled')).toBeVisible();

  await reload(page);
  await openPage(page, 'Dashboard');
  // The account appears without a PIN being entered, which shows that the fingerprint has unlocked
  // it.
  await expect(accountNumber(page)).toBeVisible();

  // From now on the authenticator refuses to confirm the user, as with a finger that isn't
  // recognized. The app must then offer the PIN.
  await phone.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified: false });
  await reload(page);
  await openPage(page, 'Store');
  await openPage(page, 'Dashboard');
  const lock = page.getByRole('dialog', { name: 'Unlock Kestro' });
  // The size of a small phone with the keyboard open.
  await page.setViewportSize({ width: 360, height: 380 });
  // A wrong PIN makes the alert appear, which takes up space in the dialog. That is the case in
  // which the button could be pushed out of the small screen.
  await lock.getByLabel('PIN').fill('246801');
  await lock.getByLabel('PIN').press('Enter');
  await expect(lock.getByRole('alert')).toBeVisible();
  const unlock = lock.getByRole('button', { name: 'Unlock', exact: true });
  // A ratio of 1 requires the whole button to be visible, not just a part of it.
  await expect(unlock).toBeInViewport({ ratio: 1 });
  await lock.getByRole('button', { name: 'Continue as guest' }).click();
  const question = page.getByRole('dialog', { name: 'Continue as guest?' });
  // The button in the question has the same name as the one in the lock, so the search is limited
  // to the dialog with the question.
  await question.getByRole('button', { name: 'Continue as guest' }).click();
  await expect(page.getByRole('button', { name: 'Send sign-in code' })).toBeVisible();
});

test('the unlock dialog closes when the session has ended, and all tabs are signed out', async ({
  page,
  context,
  service,
}) => {
  await openHome(page, 'English');
  await signIn(page);
  // Shares the context with the first page and thus the account, so it is signed in without
  // entering anything. It isn't reloaded after the PIN is set.
  const other = await context.newPage();
  await other.goto('/');
  await openPage(other, 'Dashboard');
  await expect(accountNumber(other)).toBeVisible();
  await setPin(page, '246800');
  await reload(page);
  let sendReply = () => {};
  // The promise works as a gate: its callback runs at once and puts the function that opens the
  // gate into `sendReply`.
  const replyAllowed = new Promise<void>((resolve) => {
    sendReply = resolve;
  });
  // Holds back the replies to requests that end in `/me`, while other requests continue
  // immediately. Without the delay, the app could learn of the ended session before the unlock
  // dialog appears.
  service.replies.intercept = async (request) => {
    if (request.endsWith('/me')) await replyAllowed;
    return undefined;
  };
  endSessions(service);
  await openPage(page, 'Dashboard');
  // The dialog must be open before the reply arrives, since the test is about closing a dialog
  // that is already showing.
  await expect(page.getByRole('dialog', { name: 'Unlock Kestro' })).toBeVisible();
  sendReply();
  // Before the app signs the user out, it checks the session several times.
  const signInButton = page.getByRole('button', { name: 'Send sign-in code' });
  await expect(signInButton).toBeVisible({ timeout: 60_000 });
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // The second tab did nothing itself; it has to follow the sign-out that the first one
  // discovered.
  await expect(other.getByRole('button', { name: 'Send sign-in code' })).toBeVisible();
});

test('the app asks for the PIN before an order, and before entering a room with a protected name', async ({
  page,
  service,
}) => {
  // The account is locked, but the store and the rooms can still be opened. The PIN is requested
  // at the first step that needs the account.
  await openWithLockedAccount(page);
  const lock = page.getByRole('dialog', { name: 'Unlock Kestro' });
  await page.getByRole('navigation').getByRole('button', { name: 'Store' }).click();
  await page.getByRole('button', { name: 'Buy with coins' }).first().click();
  await expect(lock).toBeVisible();
  await page.goBack();
  // Going back cancels the whole purchase: neither the lock nor an order form may remain.
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await page.getByRole('navigation').getByRole('button', { name: 'Rooms' }).click();
  // The nickname is the account's protected name, so entering with it needs the unlocked account.
  const login = await openLogin(page, 'Damascus Café', 'سلطان');
  await login.getByRole('button', { name: 'Enter' }).click();
  await lock.getByLabel('PIN').fill('246800');
  // Unlocking continues the interrupted login: the room opens without pressing `Enter` in the
  // login again.
  await lock.getByLabel('PIN').press('Enter');
  await expect(page.getByRole('log', { name: 'Room chat' })).toBeVisible();
  // Checks on the service that the member really carries the protected name. A matching nickname
  // in the page wouldn't show that.
  expect(memberOf(service, '2001', 'سلطان')?.nameId).toBe(101);

  // The reload happens inside the room and locks the account again. After the PIN, the user must
  // be back in the room without a new login.
  await reload(page);
  await lock.getByLabel('PIN').fill('246800');
  await lock.getByLabel('PIN').press('Enter');
  const members = page.getByRole('complementary', { name: 'Users' });
  await page.getByRole('button', { name: /^Users/ }).click();
  await expect(members.getByRole('button', { name: 'سلطان' }).first()).toBeVisible();
});

test('a user who enters with a protected name after their session has ended can sign in and return to the login', async ({
  page,
  service,
}) => {
  await openWithLockedAccount(page);
  const login = await openLogin(page, 'Damascus Café', 'سلطان');
  // The session ends after the login has been opened, so the app finds out only when the user
  // tries to enter.
  endSessions(service);
  await login.getByRole('button', { name: 'Enter' }).click();
  await expect(page.getByRole('dialog', { name: 'Unlock Kestro' })).toBeVisible();
  // Before the app signs the user out, it checks the session several times.
  const notice = page.getByRole('dialog', { name: 'Sign-in required' });
  // Longer than the default timeout, because the repeated checks of the session have to finish
  // first.
  await expect(notice).toContainText(tr('account_session_ended_pin'), { timeout: 60_000 });
  await notice.getByRole('button', { name: 'Sign in' }).click();
  await fillInSignIn(page);
  // The login has stayed open behind the sign-in and has the protected name selected, so the user
  // can enter right away.
  await expect(login.getByRole('button', { name: 'Selected protected name #101' })).toBeVisible();
  await login.getByRole('button', { name: 'Enter' }).click();
  await expect(page.getByRole('log', { name: 'Room chat' })).toBeVisible();
  expect(memberOf(service, '2001', 'سلطان')?.nameId).toBe(101);
});

test('the login for an own room stays open when the user signs out in another tab', async ({
  page,
  context,
}) => {
  await openHome(page, 'English');
  await signIn(page);
  await page.getByRole('tab', { name: 'Rooms' }).click();
  await page.getByRole('button', { name: tr('panel_manage_all') }).click();
  // This heading tells whether the page of the account is still there underneath the login.
  const ownRooms = page.getByRole('heading', { name: 'My rooms' });
  await expect(ownRooms).toBeVisible();
  await page.getByRole('button', { name: /^Friends Majlis/ }).click();
  const login = page.getByRole('dialog', { name: 'Friends Majlis' });
  // The name must be selected before the other tab signs out, because the test is about losing it
  // while the login is open.
  await expect(login.getByRole('button', { name: 'Selected protected name #101' })).toBeVisible();
  const other = await context.newPage();
  await other.goto('/');
  await openPage(other, 'Dashboard');
  await choose(other, 'Sign out');
  // The page of the account disappears after the sign-out in the other tab. The next step uses the
  // login again, which shows that it has stayed.
  await expect(ownRooms).toHaveCount(0);
  await login.getByRole('button', { name: 'Enter' }).click();
  await page.getByRole('dialog', { name: 'Sign-in required' }).getByText('Cancel').click();
  // Canceling the sign-in returns to the login, and the nickname that was filled in from the
  // protected name is still there.
  await expect(login.getByRole('textbox', { name: 'Nickname' })).toHaveValue('سلطان');
});

test('signing out closes the room in another tab, and only its user gets back to their conversations', async ({
  page,
  context,
}) => {
  await openHome(page, 'English');
  await signIn(page);
  // The second tab holds the room, while the first one signs in and out. Both share the account
  // through their context.
  const tab = await context.newPage();
  await tab.goto('/');
  const chat = tab.getByRole('log', { name: 'Room chat' });
  const draft = tab.getByRole('textbox', { name: 'Write a room message…' });
  // Used twice with the same name. A successful return depends on who is signed in at that moment.
  const enter = async () => {
    const login = await openLogin(tab, 'Damascus Café', 'سلطان');
    await login.getByRole('button', { name: 'Enter' }).click();
    await expect(chat).toBeVisible();
  };
  await enter();
  await draft.fill('half a sentence');
  await choose(page, 'Sign out');
  // The navigation becomes visible again once the tab has left the room, and the next line checks
  // that the user is told why.
  await expect(tab.getByRole('navigation')).toBeVisible();
  await expect(tab.getByText(tr('logged_out'))).toBeVisible();

  await signIn(page);
  await enter();
  // The draft survived the sign-out and comes back for the same account in the same room.
  await expect(draft).toHaveValue('half a sentence');

  // The system kills the tab, and restores it after somebody else has signed in.
  await tab.waitForTimeout(400);
  // While the tab shows an empty page, it can't react to the change of account as it did above. It
  // meets the other account only when it comes back.
  await tab.goto('about:blank');
  await choose(page, 'Sign out');
  // A different account, so the conversations of the first one must stay hidden from it.
  await signIn(page, 'lina');
  await tab.goBack();
  await expect(tab.getByRole('navigation')).toBeVisible();
  await tab.getByRole('article', { name: 'Damascus Café' }).getByRole('button').first().click();
  // The login must not suggest the nickname of the previous user, and the chat may not open on its
  // own either.
  await expect(tab.getByRole('textbox', { name: 'Nickname' })).not.toHaveValue('سلطان');
  await expect(chat).toHaveCount(0);
});

test('a user who continues as a guest instead of choosing a protected name gets the guest login', async ({
  page,
}) => {
  await openWithLockedAccount(page);
  const login = await openLogin(page, 'Damascus Café', 'Falcon');
  await login.getByRole('button', { name: 'Registered' }).click();
  // Choosing a protected name needs the locked account, so the unlock dialog appears in the middle
  // of the login.
  await login.getByRole('button', { name: /^Choose a protected name/ }).click();
  await page.getByRole('button', { name: 'Continue as guest' }).click();
  const question = page.getByRole('dialog', { name: 'Continue as guest?' });
  await question.getByRole('button', { name: 'Continue as guest' }).click();
  // The login has survived the change to a guest. The chat appears although no PIN was entered.
  await login.getByRole('button', { name: 'Enter' }).click();
  await expect(page.getByRole('log', { name: 'Room chat' })).toBeVisible();
});

test('the list of protected names does not open if it loads only after the user has canceled', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await signIn(page);
  await page.getByRole('navigation').getByRole('button', { name: 'Rooms' }).click();
  const login = await openLogin(page, 'Damascus Café', 'Falcon');
  await login.getByRole('button', { name: 'Registered' }).click();
  // Collects a function for each request that is held back; calling it lets that reply continue.
  const pendingRequests: (() => void)[] = [];
  service.replies.intercept = async (request) => {
    if (request.includes('/names'))
      await new Promise<void>((resolve) => pendingRequests.push(resolve));
    return undefined;
  };
  await login.getByRole('button', { name: /^Choose a protected name/ }).click();
  // Waits until the request has reached the service. Canceling earlier could mean that there is no
  // late reply to test.
  await expect.poll(() => pendingRequests.length).toBe(1);
  await login.getByRole('button', { name: 'Cancel' }).click();
  pendingRequests[0]!();
  // A check right away would pass before the reply has arrived. The second gives the late list
  // time to open, if it were going to.
  await page.waitForTimeout(1000);
  // Covers both the list of names and the login, which was canceled.
  await expect(page.getByRole('dialog')).toHaveCount(0);
});
