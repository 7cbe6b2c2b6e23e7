/*
 * Checks that the message field and the end of the chat stay within reach of a finger at several
 * phone-sized viewports, whatever else is open in the room. One phone page takes part as Dalia,
 * while two test clients supply chat lines, a camera, a call and requests to watch. The states are
 * opened one after another on the same page without a reset, so each builds on what the earlier
 * ones left open. The closing part needs them too, since it ends the call and both cameras.
 */
import type { Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { enterAs, expect, memberOf, openHome, test } from './app';
import { roomWindow } from './pictures';

const ROOM = '1002';
const SMILES = 'Classic animated smiles';
const SIZES = [
  [390, 844],
  [390, 500],
  [360, 616],
  [320, 568],
  [320, 400],
  [740, 360],
  [844, 390],
] as const;

const tap = (phone: Page, name: string) =>
  phone.getByRole('button', { name, exact: true }).first().tap();

/**
 * What a finger would meet at the corners of the message field, and right above the end of the chat;
 * and whether the newest lines are there.
 */
const isFree = (phone: Page) => () =>
  phone.evaluate(() => {
    // Outside the viewport, elementFromPoint returns null and contains(null) is false, so a point
    // that is off the screen counts as covered.
    const has = (element: Element, x: number, y: number) =>
      element.contains(document.elementFromPoint(x, y));
    const field = document.querySelector('textarea')!;
    const { left, right, top, bottom } = field.getBoundingClientRect();
    const chat = document.querySelector('[role=log]')!;
    const end = chat.getBoundingClientRect();
    const middle = (end.left + end.right) / 2;
    // Points lie 2 px inside two opposite corners of the field. The chat counts as scrolled to its
    // end if less than 2 px remain, which allows for fractional positions.
    return {
      field: has(field, left + 2, top + 2) && has(field, right - 2, bottom - 2),
      lines: [4, 22, 40].every((above) => has(chat, middle, end.bottom - above)),
      newest: chat.scrollHeight - chat.scrollTop - chat.clientHeight < 2,
    };
  });

test('whatever is open in the room, there is space to read and to write', async ({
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
  for (let line = 1; line <= 12; line++) await omar.request('CHAT_SEND', { text: `Line ${line}` });

  // The order matters: the second state taps the smiles button that the first has already tapped,
  // and the last one needs the camera that the third has started.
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
      // The exact name includes the count of Dalia, Omar and Hana, so the tap finds nothing with
      // any other number of users.
      await tap(phone, 'Users 3');
      await tap(phone, 'Watch camera Omar');
      await tap(phone, 'Users 3');
    },
    'a call': async () => {
      await omar.request('CALL_INVITE', { toNameId: nameId, media: 'video' });
      await phone.getByRole('dialog').getByRole('button', { name: 'Accept' }).tap();
    },
    'people who want to watch': async () => {
      for (const viewer of [omar, hana]) {
        await viewer.request('CAMERA_WATCH', { action: 'request', targetNameId: nameId });
      }
      await expect(phone.getByRole('button', { name: 'Accept Omar' })).toBeVisible();
    },
  };
  for (const [state, begin] of Object.entries(states)) {
    // The previous round ended at 844 × 390, so the tall size is restored before the next state is
    // opened.
    await phone.setViewportSize({ width: 390, height: 844 });
    await begin();
    for (const [width, height] of SIZES) {
      await phone.setViewportSize({ width, height });
      // Polling gives the layout time to settle after a resize. Six states at seven sizes make 42
      // checks.
      await expect
        .poll(isFree(phone), `${state}, ${width} × ${height}`)
        .toEqual({ field: true, lines: true, newest: true });
    }
  }

  // Folded by itself, a window still ends with one tap what it shows, and opens again by itself.
  await phone.setViewportSize({ width: 320, height: 400 });
  await expect(phone.locator('video')).toHaveCount(0);
  await tap(phone, 'End');
  await expect(roomWindow(phone, /^Video call/)).toBeHidden();
  await phone.setViewportSize({ width: 390, height: 844 });
  await tap(phone, 'Close watch');
  await expect(roomWindow(phone, 'My camera').locator('video')).toBeVisible();
  await phone.setViewportSize({ width: 740, height: 360 });
  await tap(phone, 'Stop camera');
  await expect(roomWindow(phone, 'My camera')).toBeHidden();
  await Promise.all([omar, hana].map((client) => client.end()));
});
