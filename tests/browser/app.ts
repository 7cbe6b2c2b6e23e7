import { test as base, expect, type Locator, type Page } from '@playwright/test';
import type { Gateway } from '../../gateway/server';
import type { Member } from '../../service/rooms/member';
import type { RunningService } from '../../service/service';
import '../../src/i18n/testing';
import { tr } from '../../src/i18n/translations';
import { startGateway, startService } from './built_gateway';

interface Servers {
  /** The room service of the app. Tests use it to simulate other users. */
  readonly service: RunningService;
  readonly gateway: Gateway;
  /** The e-mails that the service has sent. */
  readonly mails: { to: string; text: string }[];
}

/** Each test has its own service and gateway, so that tests don't depend on each other. */
export const servers = base.extend<Servers>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixture names from the pattern
  mails: ({}, use) => use([]),
  service: async ({ mails }, use) => {
    const service = await startService({ sendMail: (mail) => mails.push(mail) });
    service.state.rateLimits.isEnforced = false;
    await use(service);
    await service.close();
  },
  gateway: async ({ service }, use) => {
    const gateway = await startGateway({ serviceUrl: service.url, proxyProtocol: true });
    await use(gateway);
    await gateway.close();
  },
  baseURL: ({ gateway }, use) => use(gateway.url),
});

export const test = servers.extend<{ openedPages: undefined }>({
  /** Closes the pages that a test has opened itself, before their gateway is closed. */
  openedPages: [
    async ({ browser, gateway: _ }, use) => {
      await use(undefined);
      await Promise.all(browser.contexts().map((phone) => phone.close()));
    },
    { auto: true },
  ],
});

/** `tr` returns the English text of a translation key. */
export { expect, tr };

/** Records the messages that the page sends over WebSockets. Call this before the app connects. */
export function recordSentFrames(page: Page): readonly string[] {
  const frames: string[] = [];
  page.on('websocket', (socket) => {
    socket.on('framesent', ({ payload }) => frames.push(payload.toString()));
  });
  return frames;
}

/** Starts the app for the first time, and answers the language question. */
export async function openHome(page: Page, language: 'English' | 'العربية' | 'Français') {
  await page.goto('/');
  await page.getByRole('dialog').getByRole('button', { name: language }).click();
  // The splash screen covers the home screen until the language is applied and saved.
  await expect(page.locator('#opening')).toBeHidden();
  await expect(page.getByRole('navigation')).toBeVisible();
}

/**
 * After an overlay closes, the browser goes back in its history asynchronously. Other
 * navigation must wait until that is finished.
 */
const waitForHistory = (page: Page) => page.waitForTimeout(400);

export async function reload(page: Page) {
  await waitForHistory(page);
  await page.reload();
}

/** Opens an address in a tab in which the app is already open. */
export async function openLink(page: Page, address: string) {
  await waitForHistory(page);
  await page.goto(address);
}

/** Presses the phone's back key after something else has just been closed. */
export async function goBack(page: Page) {
  await waitForHistory(page);
  await page.goBack();
}

/** Waits until the user is back in the room, after a reload or after taking over from another window. */
export async function waitUntilBack(page: Page) {
  await expect(page.getByRole('log', { name: 'Room chat' })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Entering room' })).toBeHidden();
}

/** Opens a page of the home screen. */
export const openPage = (page: Page, name: 'Rooms' | 'Store' | 'Dashboard') =>
  page.getByRole('navigation').getByRole('button', { name }).click();

/** The account's number on the dashboard, which only signed-in users see. The empty id matches any number. */
export const accountNumber = (page: Page) => page.getByText(tr('panel_number_is', { id: '' }));

/** Signs in to an account of the example service, from the home screen in English. */
export async function signIn(page: Page, name = 'sultan', password = `${name}-1234`) {
  await openPage(page, 'Dashboard');
  await fillInSignIn(page, name, password);
  await expect(accountNumber(page)).toBeVisible();
}

/** Fills in and sends the sign-in form that is on the screen. */
export async function fillInSignIn(page: Page, name = 'sultan', password = `${name}-1234`) {
  await page.getByText('Sign in with password').click();
  await page.getByRole('textbox', { name: 'Email' }).last().fill(`${name}@example.com`);
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.getByRole('button', { name: 'Enter' }).click();
}

/** Enters the room as a guest, from the home screen in any language. */
export async function enterRoom(page: Page, roomName: string, nickname: string) {
  await page.getByRole('button', { name: /^(All|الكل|Tous)/ }).click();
  await page.getByRole('article', { name: roomName }).getByRole('button').first().click();
  const login = page.getByRole('dialog', { name: roomName });
  await login.getByRole('textbox').first().fill(nickname);
  await login.getByRole('textbox').first().press('Enter');
  await expect(page.getByRole('dialog')).toHaveCount(0);
}

/** Swipes quickly with one finger. With `restMs`, the finger pauses before it lifts, which prevents momentum. */
export async function swipe(
  page: Page,
  from: readonly [number, number],
  to: readonly [number, number],
  restMs = 0,
) {
  const finger = await page.context().newCDPSession(page);
  const touch = (type: string, ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type: type as 'touchStart', touchPoints });
  const at = (share: number) => ({
    x: from[0] + (to[0] - from[0]) * share,
    y: from[1] + (to[1] - from[1]) * share,
  });
  await touch('touchStart', at(0));
  for (let step = 1; step <= 10; step++) {
    await touch('touchMove', at(step / 10));
    await page.waitForTimeout(10);
  }
  if (restMs) await page.waitForTimeout(restMs);
  await touch('touchEnd');
  await finger.detach();
}

/** The scrollable list that contains the item. */
export const scrollableListOf = (item: Locator) =>
  item.evaluateHandle((element) => {
    let list = element.parentElement!;
    while (!/auto|scroll/.test(getComputedStyle(list).overflowY)) list = list.parentElement!;
    return list;
  });

/** Taps the room in the directory, and fills in the nickname. */
export async function openLogin(page: Page, roomName: string, nickname: string) {
  await page.getByRole('button', { name: /^All/ }).click();
  await page.getByRole('article', { name: roomName }).getByRole('button').first().click();
  const login = page.getByRole('dialog', { name: roomName });
  await login.getByRole('textbox', { name: 'Nickname' }).fill(nickname);
  return login;
}

/** Enters the room with a protected name of the example service, from the home screen in English. */
export async function enterAs(page: Page, roomName: string, nickname: string, password: string) {
  const login = await openLogin(page, roomName, nickname);
  await login.getByRole('button', { name: 'Registered' }).click();
  const namePassword = login.getByRole('textbox', { name: 'Password (name)' });
  await namePassword.fill(password);
  await namePassword.press('Enter');
  await expect(page.getByRole('log', { name: 'Room chat' })).toBeVisible();
}

/** Opens the menu of a member, or of the user's own name. */
export async function openMenuOf(page: Page, nickname: string) {
  const members = page.getByRole('complementary', { name: 'Users' });
  if (await members.isHidden()) await page.getByRole('button', { name: /^Users/ }).click();
  await members.getByRole('button', { name: nickname }).first().tap();
  return page.getByRole('dialog', { name: nickname });
}

/** The service's record of a member of the room. */
export function memberOf(
  service: RunningService,
  roomNumber: string,
  nickname: string,
): Member | undefined {
  const members = [...service.state.room(roomNumber).members.values()];
  return members.find((member) => member.nickname === nickname);
}
