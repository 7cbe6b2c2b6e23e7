/*
 * Checks that what a phone user needs to see or tap is not covered, cut off or pushed off the
 * screen. An open keyboard is imitated by a lower viewport, and whether a spot is free is decided
 * by asking the page which element lies on top there. Some helpers return a function instead of a
 * result, so that `expect.poll` can measure again until the layout has settled. The size of the
 * viewport persists between steps, so a step that needs a certain size has to set it first.
 */
import type { Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import {
  accountNumber,
  enterAs,
  expect,
  memberOf,
  openHome,
  openLogin,
  openMenuOf,
  openPage,
  signIn,
  test,
  tr,
} from './app';
import { roomWindow } from './video_windows';

const ROOM = '1002';
const SMILES = 'Classic animated smiles';
/**
 * Widths and heights in CSS pixels, in portrait and in landscape. An open state passes through
 * them in this order without being opened again, so it also has to survive the change from one
 * size to the next.
 */
const SIZES = [
  [390, 844],
  [390, 500],
  [360, 616],
  [320, 568],
  [320, 400],
  [740, 360],
  [844, 390],
] as const;

/**
 * Sends touch events, which requires a context with touch support. It takes the first match,
 * because a locator that finds several elements would otherwise throw an error.
 */
const tap = (phone: Page, name: string) =>
  phone.getByRole('button', { name, exact: true }).first().tap();

/**
 * Whether the message field and the end of the chat can be tapped without hitting something else, and whether the
 * chat shows the newest lines.
 */
const getFreeAreas = (phone: Page) => () =>
  phone.evaluate(() => {
    // Outside the viewport, `elementFromPoint` returns null, and `contains(null)` is false. A spot
    // that is off the screen is thus treated like one that is covered. An element contains itself,
    // so an empty spot in the chat counts as free.
    const has = (element: Element, x: number, y: number) =>
      element.contains(document.elementFromPoint(x, y));
    const field = document.querySelector('textarea')!;
    const { left, right, top, bottom } = field.getBoundingClientRect();
    const chat = document.querySelector('[role=log]')!;
    const end = chat.getBoundingClientRect();
    const middle = (end.left + end.right) / 2;
    return {
      field: has(field, left + 2, top + 2) && has(field, right - 2, bottom - 2),
      lines: [4, 22, 40].every((above) => has(chat, middle, end.bottom - above)),
      newest: chat.scrollHeight - chat.scrollTop - chat.clientHeight < 2,
    };
  });

test('there is always space to read and write in the room, whatever else is open', async ({
  browser,
  baseURL,
  service,
}) => {
  test.slow();
  const permissions = ['camera', 'microphone'];
  const phone = await (await browser.newContext({ baseURL, permissions })).newPage();
  await openHome(phone, 'English');
  await enterAs(phone, 'Gulf Diwan', 'Dalia', 'master');
  const { nameId } = memberOf(service, ROOM, 'Dalia')!;
  const [omar, hana] = await Promise.all([
    TestClient.enter(service, 'Omar', ROOM),
    TestClient.enter(service, 'Hana', ROOM),
  ]);
  // Sent one after the other, so that they arrive in order. There have to be enough lines to fill
  // the chat, or it could not be scrolled to a wrong place.
  for (let line = 1; line <= 12; line++) await omar.request('CHAT_SEND', { text: `Line ${line}` });

  // The states build on each other: they are opened in the order of their keys, and nothing is
  // reset in between. The call, for example, arrives while cameras are already on. Moving an entry
  // changes what is open in all those after it.
  const states: Record<string, () => Promise<unknown>> = {
    'four seats and the smiles': () => tap(phone, SMILES),
    'the own mic': async () => {
      await tap(phone, SMILES);
      await phone.getByRole('list', { name: 'Mic slots' }).getByRole('button').first().tap();
    },
    'the own camera': async () => {
      await tap(phone, 'More');
      await tap(phone, 'Start camera');
      await expect(roomWindow(phone, 'My camera').locator('video')).toBeVisible();
    },
    'another camera': async () => {
      await omar.request('ROOM_SELF_STATE', { action: 'camera_on', value: true });
      // The label contains the number of people in the room: Dalia, Omar and Hana. Another client
      // in this room would change the name of the button.
      await tap(phone, 'Users 3');
      await tap(phone, 'Watch camera Omar');
      await tap(phone, 'Users 3');
    },
    'a call': async () => {
      await omar.request('CALL_INVITE', { toNameId: nameId, media: 'video' });
      await phone.getByRole('dialog').getByRole('button', { name: 'Accept' }).tap();
    },
    'people who want to watch': async () => {
      // Both ask to watch the camera that an earlier state has started, so their requests add to
      // the windows that are already open.
      for (const viewer of [omar, hana]) {
        await viewer.request('CAMERA_WATCH', { action: 'request', targetNameId: nameId });
      }
      await expect(phone.getByRole('button', { name: 'Accept Omar' })).toBeVisible();
    },
  };
  for (const [state, open] of Object.entries(states)) {
    // Each state is opened on the large screen, where the buttons that it needs are within reach.
    await phone.setViewportSize({ width: 390, height: 844 });
    await open();
    for (const [width, height] of SIZES) {
      await phone.setViewportSize({ width, height });
      // Polls, since the layout needs a moment after each change of size. The text names the state
      // and the size, as a failure in this double loop could not be located otherwise.
      await expect
        .poll(getFreeAreas(phone), `${state}, ${width} × ${height}`)
        .toEqual({ field: true, lines: true, newest: true });
    }
    if (state === 'the own camera') {
      // The video is visible on any phone, unless the chat would have
      // no space for two lines above the keyboard.
      const picture = roomWindow(phone, 'My camera').locator('video');
      await phone.setViewportSize({ width: 320, height: 568 });
      await expect(picture).toBeVisible();
      // Focus comes first and the lower screen second, as when a keyboard slides in after a tap on
      // the field.
      await phone.getByRole('textbox').focus();
      await phone.setViewportSize({ width: 320, height: 300 });
      await expect(picture).toHaveCount(0);
      const chat = phone.getByRole('log');
      await expect.poll(async () => (await chat.boundingBox())!.height).toBeGreaterThanOrEqual(80);
    }
  }

  // A window that was collapsed automatically keeps its end button, and expands again automatically.
  await phone.setViewportSize({ width: 320, height: 400 });
  await expect(phone.locator('video')).toHaveCount(0);
  // The order of the next steps matters: the call ends on the small screen, where its video is
  // collapsed, and only afterwards is there enough space for the own camera to show its picture
  // again.
  await tap(phone, 'End');
  await expect(roomWindow(phone, /^Video call/)).toBeHidden();
  await phone.setViewportSize({ width: 390, height: 844 });
  await tap(phone, 'Close watch');
  await expect(roomWindow(phone, 'My camera').locator('video')).toBeVisible();
  await phone.setViewportSize({ width: 740, height: 360 });
  await tap(phone, 'Stop camera');
  await expect(roomWindow(phone, 'My camera')).toBeHidden();
  await Promise.all([omar, hana].map((client) => client.disconnect()));
});

/**
 * The fields that accept typed text. Checkboxes, radio buttons and color pickers don't open a
 * keyboard, so it can't cover them.
 */
const FIELDS = 'textarea, input:not([type=checkbox], [type=radio], [type=color])';
/** The screen sizes of small phones with the keyboard open, with and without reduced motion. */
const KEYBOARD_SIZES = [
  [320, 300, 'no-preference'],
  [360, 370, 'no-preference'],
  [320, 300, 'reduce'],
  [360, 370, 'reduce'],
] as const;

/** Whether the focused field and its label are fully visible. */
const isFieldVisible = (phone: Page) => () =>
  phone.evaluate(() => {
    const field = document.activeElement as HTMLInputElement;
    // The label is on top of its field, and lets taps through to it.
    const parts = [field, ...(field.labels ?? [])];
    // Probes the middle of each edge, 2 pixels inside. For a field from 10 to 310 across and from
    // 200 to 240 down, these are (160, 202), (160, 238), (12, 220) and (308, 220). A point that is
    // off the screen or behind something else hits neither the field nor its label, and fails.
    return parts.every((part) => {
      const { left, right, top, bottom } = part.getBoundingClientRect();
      const [x, y] = [(left + right) / 2, (top + bottom) / 2];
      const edges = [
        [x, top + 2],
        [x, bottom - 2],
        [left + 2, y],
        [right - 2, y],
      ] as const;
      return edges.every((point) => {
        const element = document.elementFromPoint(...point);
        return parts.some((one) => one.contains(element));
      });
    });
  });

/** Focuses each field of the front page or dialog, and checks that it stays visible. */
async function checkFields(phone: Page, place: string) {
  // Looks into the topmost dialog if there is one, and otherwise into the page. `isVisible`
  // answers at once, so a dialog has to be open before this is called.
  const dialog = phone.getByRole('dialog').last();
  const top = (await dialog.isVisible()) ? dialog : phone.getByRole('main').last();
  const fields = top.locator(FIELDS).filter({ visible: true });
  // `all` doesn't wait for anything. Without this line, a view that is still loading would give an
  // empty list, and the check would pass without having tested a field.
  await expect(fields.first(), place).toBeVisible();
  for (const field of await fields.all()) {
    for (const [width, height, reducedMotion] of KEYBOARD_SIZES) {
      await phone.emulateMedia({ reducedMotion });
      // Starts from the full height each time, so that the page has to react to the keyboard anew
      // and can't profit from where the previous round has scrolled it.
      await phone.setViewportSize({ width: 390, height: 844 });
      await field.focus();
      await phone.setViewportSize({ width, height });
      // Only used for the message, so a field without a label is no error here.
      const name = await field.evaluate(
        (input: HTMLInputElement) => input.labels?.[0]?.textContent,
      );
      const phoneAs = `${width} × ${height}, motion: ${reducedMotion}`;
      await expect.poll(isFieldVisible(phone), `${place}, ${name}, ${phoneAs}`).toBe(true);
    }
  }
  // Restores the normal size, since callers go on to tap buttons that may be out of reach on a
  // small screen.
  await phone.setViewportSize({ width: 390, height: 844 });
}

/** Checks that the user sees all fields of the dialog before the button that submits them. */
async function checkSubmitButton(phone: Page, place: string) {
  await phone.setViewportSize({ width: 360, height: 370 });
  const isBelowFields = await phone
    .getByRole('dialog')
    .last()
    .evaluate((dialog) => {
      // Starts at the top, as a user does who has just opened the dialog.
      dialog.scrollTo(0, 0);
      const { top } = dialog.querySelector('[type=submit]')!.getBoundingClientRect();
      const fields = [...dialog.querySelectorAll('input, select, textarea')];
      // All positions are taken at the same scroll position, so they can be compared even if they
      // are off the screen. With the button's top at 420, a field that ends at 400 is fine, while
      // one that ends at 430 comes too late.
      return fields.every((field) => field.getBoundingClientRect().bottom <= top);
    });
  expect(isBelowFields, place).toBe(true);
  await phone.setViewportSize({ width: 390, height: 844 });
}

/**
 * Takes the last match, unlike `tap`, since tabs inside a section or on a page opened later come
 * after the others in the document. A name such as 'Settings' may occur on several levels.
 */
const choose = (phone: Page, tab: string) =>
  phone.getByRole('tab', { name: tab, exact: true }).last().tap();

test('text fields in rooms and settings stay visible above the keyboard, with their labels', async ({
  page,
}) => {
  test.slow();
  await openHome(page, 'English');
  await tap(page, 'Menu');
  await tap(page, 'Personal settings');
  await choose(page, 'Behavior');
  await page.getByRole('switch').first().tap();
  await checkFields(page, 'personal settings');
  await tap(page, 'Cancel');

  const login = await openLogin(page, 'English Practice', 'Dalia');
  await login.getByRole('button', { name: 'Registered' }).tap();
  await checkFields(page, 'way in');
  await tap(page, 'Cancel');

  await enterAs(page, 'English Practice', 'سلطان', 'owner');
  await tap(page, 'Menu');
  await tap(page, 'Edit profile');
  await checkFields(page, 'profile');
  for (const posts of ['Moments', 'Stories']) {
    await choose(page, posts);
    await checkFields(page, posts);
  }
  await page.goBack();

  await tap(page, 'Menu');
  await tap(page, 'Room settings');
  await choose(page, 'Admins');
  await checkFields(page, 'admins');
  await tap(page, 'Add admin');
  await checkFields(page, 'new admin');
  await checkSubmitButton(page, 'new admin');
  await tap(page, 'Cancel');
  await choose(page, 'Settings');
  for (const section of ['Design', 'Voice', 'Advanced']) {
    await choose(page, section);
    await checkFields(page, section);
  }
});

test('text fields in the account and the store stay visible above the keyboard, with their labels', async ({
  page,
}) => {
  test.slow();
  await openHome(page, 'English');
  await tap(page, 'Dashboard');
  await page.getByText('Sign in with password').tap();
  await checkFields(page, 'sign-in');
  await tap(page, tr('create_account'));
  // Submits the form while it is still empty, in order to provoke the error that takes up space
  // below the field.
  await tap(page, tr('create_account_action'));
  await expect(page.getByRole('alert')).toBeVisible();
  await page.setViewportSize({ width: 320, height: 300 });
  await page.getByRole('textbox', { name: 'Name' }).focus();
  await expect.poll(isFieldVisible(page)).toBe(true);
  await page.keyboard.type('Amal');
  // Measured once, without retries: typing must not push the field out of view even for a moment.
  expect(await isFieldVisible(page)(), 'a field above an error').toBe(true);
  await page.setViewportSize({ width: 390, height: 844 });
  await tap(page, 'Cancel');
  await page.getByRole('textbox', { name: 'Email' }).last().fill('sultan@example.com');
  await page.getByRole('textbox', { name: 'Password' }).fill('sultan-1234');
  await tap(page, 'Enter');
  await tap(page, tr('panel_settings'));
  await tap(page, 'Set up a 6-digit PIN');
  await checkFields(page, 'PIN');
  await tap(page, 'Cancel');

  await choose(page, 'Rooms');
  await tap(page, 'Manage');
  await choose(page, 'Settings');
  await page.getByRole('button', { name: /^Message at the gate/ }).tap();
  await checkFields(page, 'setting of an owned room');
  await tap(page, 'Cancel');
  await choose(page, tr('owner_present'));
  await checkFields(page, 'people in an owned room');
  await page.goBack();

  await tap(page, 'Store');
  for (const [kind, buy] of [
    ['Names', 'Buy with coins'],
    ['Rooms', tr('store_buy_room')],
    ['Roots', 'Buy with coins'],
  ] as const) {
    await choose(page, kind);
    await tap(page, buy);
    // The list of rooms replaces a text field once the user's rooms are loaded.
    if (kind === 'Roots') await expect(page.getByLabel('Room number')).toHaveRole('combobox');
    await checkFields(page, `order for ${kind}`);
    await checkSubmitButton(page, `order for ${kind}`);
    await tap(page, 'Cancel');
  }
});

test('text and buttons are not cut off on the smallest phone', async ({ page }) => {
  await openHome(page, 'English');
  await enterAs(page, 'English Practice', 'سلطان', 'owner');
  await page.setViewportSize({ width: 320, height: 568 });
  await tap(page, 'Menu');
  await tap(page, 'Room settings');
  await choose(page, 'Settings');
  await choose(page, 'Private');
  const box = page.locator('label', { hasText: 'Allow admins to send warnings' });
  const label = box.getByText('Allow admins to send warnings');
  // Compares the text with the box around it. If the box were too low for text that wraps on a
  // narrow screen, the text would reach or cross an edge, so it has to lie strictly inside at the
  // top and at the bottom.
  const [outer, inner] = [(await box.boundingBox())!, (await label.boundingBox())!];
  expect(inner.y).toBeGreaterThan(outer.y);
  expect(inner.y + inner.height).toBeLessThan(outer.y + outer.height);

  await page.goBack();
  await tap(page, 'More');
  // The listener has to be registered before the tap, or the event could be missed. It is awaited
  // only afterwards, since nothing would open the file chooser otherwise.
  const files = page.waitForEvent('filechooser');
  await tap(page, 'Send photo');
  await (await files).setFiles('public/icons/icon-512.png');
  const photo = page.getByRole('dialog', { name: 'Send photo' });
  for (const [width, height] of [
    [320, 568],
    [568, 320],
  ] as const) {
    await page.setViewportSize({ width, height });
    for (const name of ['Cancel', 'Done']) {
      // A ratio of 1 requires the whole button to be on the screen, in portrait as well as in
      // landscape.
      await expect(photo.getByRole('button', { name })).toBeInViewport({ ratio: 1 });
    }
  }
});

test('a strip of tabs scrolls to the chosen one, and stays where the user has scrolled it', async ({
  page,
}) => {
  await openHome(page, 'English');
  await signIn(page);
  await page.setViewportSize({ width: 320, height: 568 });
  // Matches the tab only while it is selected, so the checks below confirm both the choice and the
  // position.
  const tab = page.getByRole('tab', { name: 'Sound emoji', selected: true });
  await choose(page, 'Sound emoji');
  await expect(tab).toBeInViewport({ ratio: 1 });
  await tap(page, 'Open the store');
  await expect(page.getByRole('tablist', { name: 'Store' })).toBeVisible();
  await expect(tab).toBeInViewport({ ratio: 1 });

  await openPage(page, 'Dashboard');
  await choose(page, 'Rooms');
  await tap(page, 'Manage');
  await choose(page, tr('panel_staff'));
  const lastTab = page.getByRole('tab', { name: tr('owner_present') });
  // Scrolls the strip without choosing the tab. The selected one is a different tab, so a strip
  // that jumps back to its selection would be noticed below.
  await lastTab.evaluate((element) => element.scrollIntoView());
  await page.getByRole('searchbox').focus();
  // The strip is hidden while the keyboard is open.
  await page.setViewportSize({ width: 320, height: 300 });
  await expect(lastTab).toBeHidden();
  // When the strip returns, it has to be where the user left it. The tab is checked without any
  // further scrolling.
  await page.setViewportSize({ width: 320, height: 568 });
  await expect(lastTab).toBeInViewport({ ratio: 1 });
});

test('a gift that is partly behind the arrow at the lower edge can be tapped', async ({
  page,
  service,
}) => {
  const karim = await TestClient.enterAs('admin', service, ROOM);
  await openHome(page, 'English');
  await enterAs(page, 'Gulf Diwan', 'Dalia', 'master');
  await (await openMenuOf(page, 'Karim')).getByRole('button', { name: 'Send gift' }).tap();
  await page.setViewportSize({ width: 360, height: 592 });
  const { x, y } = (await page.getByText('King').boundingBox())!;
  // Taps just inside the upper left corner of the text, because the rest may be behind the arrow.
  // A tap by coordinates is needed: one through the locator would scroll the gift into view first,
  // and there would be nothing left to test.
  await page.touchscreen.tap(x + 4, y + 4);
  await expect(page.getByRole('radio', { name: /King/ })).toBeChecked();
  await karim.disconnect();
});

test('enlarged text hides neither the value of a select nor the answers to a call', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await enterAs(page, 'Gulf Diwan', 'Dalia', 'master');
  const name = 'Sir Bartholomew of the Northern Isles';
  const caller = await TestClient.enter(service, name, ROOM);
  await (await openMenuOf(page, name)).getByRole('button', { name: 'Ban' }).tap();
  const duration = page.getByRole('combobox', { name: 'Duration' });
  // The height at normal text size, as a reference. A select that kept it with larger text would
  // cut off its value.
  const { height } = (await duration.boundingBox())!;
  // Imitates the text size that a user sets on the phone. It enlarges the text but not the layout,
  // unlike zooming the page.
  await page.evaluate(() =>
    document.documentElement.style.setProperty('-webkit-text-size-adjust', '130%'),
  );
  await expect.poll(async () => (await duration.boundingBox())!.height).toBeGreaterThan(height + 4);
  await page.goBack();

  await page.setViewportSize({ width: 568, height: 320 });
  const { nameId } = memberOf(service, ROOM, 'Dalia')!;
  // The long name takes up more space with the enlarged text, which is still in force here. In the
  // low landscape format, both answers still have to fit entirely.
  await caller.request('CALL_INVITE', { toNameId: nameId, media: 'video' });
  for (const answer of ['Reject', 'Accept'])
    await expect(page.getByRole('button', { name: answer })).toBeInViewport({ ratio: 1 });
  await caller.disconnect();
});

test('the room login and the message field fit into a page enlarged to 200%', async ({
  page,
  service,
}) => {
  // At 200%, a page has half as many CSS pixels in each direction. This size thus corresponds to a
  // screen of 344 × 882 that is not enlarged.
  const enlarged = { width: 172, height: 441 };
  await openHome(page, 'English');
  const login = await openLogin(page, 'English Practice', 'Lina');
  await page.setViewportSize(enlarged);
  for (const name of ['Guest', 'Member', 'Registered', 'Save', 'Cancel', 'Enter']) {
    await expect(login.getByRole('button', { name, exact: true })).toBeInViewport({ ratio: 1 });
  }
  await tap(page, 'Enter');
  // The way to the conversation is not part of the test, so it is taken at the normal size.
  await page.setViewportSize({ width: 390, height: 844 });

  const omar = await TestClient.enter(service, 'Omar', '2003');
  await (await openMenuOf(page, 'Omar')).getByRole('button', { name: 'New private message' }).tap();
  await page.setViewportSize(enlarged);
  await page.getByPlaceholder(/^Message .*Omar/).tap();
  await expect.poll(getFreeAreas(page)).toEqual({ field: true, lines: true, newest: true });
  await omar.disconnect();
});

test('a new notice replaces the previous one, and covers no buttons', {
  tag: '@whole-browser',
}, async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 568 });
  await openHome(page, 'English');
  await openPage(page, 'Dashboard');
  await page.getByText('Sign in with password').click();
  await page.getByRole('textbox', { name: 'Email' }).last().fill('sultan@example.com');
  const password = page.getByRole('textbox', { name: 'Password' });
  const failure = page.getByText('Invalid email or password');
  await password.fill('forgotten');
  await password.press('Enter');
  await expect(failure).toBeVisible();
  await password.fill('sultan-1234');
  await password.press('Enter');
  await expect(accountNumber(page)).toBeVisible();
  // The short timeout is the point: the message has to be replaced by the successful sign-in, not
  // merely expire by itself a few seconds later.
  await expect(failure).toBeHidden({ timeout: 1000 });

  await openPage(page, 'Store');
  await page.getByRole('button', { name: 'Buy with coins' }).first().click();
  await page.getByRole('textbox', { name: 'Protected name' }).fill('Moonlight');
  await page.getByRole('button', { name: tr('store_continue') }).click();
  const secrets = page.getByRole('dialog', { name: 'Service activated' });
  await expect(secrets).toBeVisible();
  // The screen size with the keyboard open.
  await page.setViewportSize({ width: 320, height: 300 });
  const copy = secrets.getByRole('button', { name: 'Copy' });
  await copy.click();
  await expect(page.getByText('Copied')).toBeVisible();
  // Checks the button while the notice from the first tap is still there. Scrolling to the nearest
  // position moves the dialog only if the button isn't fully in view, so the notice has to leave
  // space for it at the place where it ends up.
  const isFree = await copy.evaluate((button) => {
    button.scrollIntoView({ block: 'nearest' });
    const { left, right, top, bottom } = button.getBoundingClientRect();
    const edges = [top + 2, bottom - 2];
    return edges.every((y) => button.contains(document.elementFromPoint((left + right) / 2, y)));
  });
  expect(isFree).toBe(true);
});

test('a notice waits until the end of a tap, and does not hide the camera', async ({
  browser,
  baseURL,
  service,
}) => {
  const permissions = ['camera', 'microphone'];
  const viewport = { width: 390, height: 844 };
  const phone = await (await browser.newContext({ baseURL, permissions, viewport })).newPage();
  await openHome(phone, 'English');
  await enterAs(phone, 'Gulf Diwan', 'Dalia', 'master');
  const { nameId: targetNameId } = memberOf(service, ROOM, 'Dalia')!;
  const notice = phone.getByRole('button', { name: /^Warning message/ });
  // Pushes the warning from the service itself, so the test decides the exact moment and needs no
  // second user.
  const warn = () =>
    service.state.room(ROOM).push('USER_WARNING_EVENT', { targetNameId, message: 'Be kind' });

  const field = phone.getByPlaceholder(/^Write/);
  await field.fill('Hello');
  const { x, y } = (await phone.getByRole('button', { name: 'Send', exact: true }).boundingBox())!;
  // A normal tap presses and releases in one go. The DevTools protocol can send the two
  // separately, so that something can happen in between.
  const finger = await phone.context().newCDPSession(phone);
  const touch = (type: 'touchStart' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints });
  // Touches the lower part of the button, at an offset from its corner, and keeps the finger down.
  await touch('touchStart', { x: x + 20, y: y + 30 });
  warn();
  // Gives the warning time to arrive while the finger is still down. If the notice appeared now
  // and covered or moved the button, the tap would be lost.
  await phone.waitForTimeout(200);
  await touch('touchEnd');
  // The field is emptied when the message is sent, so this shows that the tap has reached the
  // button.
  await expect(field).toHaveValue('');
  await expect(notice).toBeVisible();
  await notice.click();
  await expect(notice).toBeHidden();

  await tap(phone, 'More');
  await tap(phone, 'Start camera');
  const picture = roomWindow(phone, 'My camera').locator('video');
  await expect(picture).toBeVisible();
  // Finds the smallest screen height at which the video is still visible.
  while (await picture.isVisible()) {
    viewport.height -= 20;
    await phone.setViewportSize(viewport);
    await phone.waitForTimeout(100);
  }
  await phone.setViewportSize({ ...viewport, height: viewport.height + 20 });
  await expect(picture).toBeVisible();
  warn();
  await expect(notice).toBeVisible();
  // Checked after the notice has appeared, since the video was visible before in any case.
  await expect(picture).toBeVisible();
});
