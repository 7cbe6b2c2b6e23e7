/*
 * Checks who gets to see a camera, and that its video survives reconnections, simultaneous
 * requests and slow loading. An owner starts the camera, another user asks to watch it, and video
 * flows after the owner has accepted. The tests follow this on the pages of up to three phones,
 * and use the member objects of the service to drop a connection or to delay pushes.
 */
import type { Page } from '@playwright/test';
import type { Push } from '../../service/protocol/push';
import { enterRoom, expect, memberOf, openHome, openMenuOf, test } from './app';
import { expectPicture, isMoving, openPhone, roomWindow } from './video_windows';

const tap = (phone: Page, name: string) =>
  phone.getByRole('button', { name, exact: true }).first().tap();

/** Leaves the browser's camera permission pending until the returned function grants it. */
async function holdCamera(phone: Page): Promise<() => Promise<void>> {
  // A handle keeps a reference to the function inside the page, so that the test can call it
  // later.
  const allow = await phone.evaluateHandle(() => {
    let allow = () => {};
    const answer = new Promise<void>((resolve) => {
      allow = resolve;
    });
    const media = navigator.mediaDevices;
    const open = media.getUserMedia.bind(media);
    // Requests wait for the same promise. Once it is resolved, later ones go straight through to
    // the browser.
    media.getUserMedia = (constraints) => answer.then(() => open(constraints));
    return allow;
  });
  return () => allow.evaluate((resolve) => resolve());
}

test('a camera is visible only to users whom its owner has accepted', async ({
  browser,
  baseURL,
  service,
}) => {
  // Three phones render and encode video on the same machine.
  test.slow();
  const anna = await openPhone(browser, baseURL!, 'Anna');
  const badr = await openPhone(browser, baseURL!, 'Badr');
  const hana = await openPhone(browser, baseURL!, 'Hana');
  for (const phone of [anna, badr]) {
    await tap(phone, 'More');
    await tap(phone, 'Start camera');
    await expectPicture(phone, 'My camera');
  }

  // The label contains the number of users, so this tap waits until all three are in the room.
  for (const phone of [anna, badr, hana]) await tap(phone, 'Users 3');
  await tap(hana, 'Watch camera Anna');
  await expect(roomWindow(hana, 'Camera Anna')).toContainText('Camera request sent');
  await tap(anna, 'Accept Hana');
  await expectPicture(hana, 'Camera Anna');

  // Hana, whom Anna has accepted, still sees the camera after Anna's connection to the server was lost.
  const annaMember = () => memberOf(service, '1003', 'Anna');
  const before = annaMember();
  before?.disconnect?.();
  // Waits for a new member object; a missing one falls back to the old one and keeps the poll
  // going.
  await expect.poll(() => (annaMember() ?? before) !== before).toBe(true);
  await expectPicture(hana, 'Camera Anna');
  await expect(roomWindow(anna, 'My camera')).toContainText('1 watching');

  // Anna and Badr are already connected, but only one of them receives video.
  await tap(anna, 'Watch camera Badr');
  await tap(badr, 'Accept Anna');
  await expectPicture(anna, 'Camera Badr');
  await tap(badr, 'Watch camera Anna');
  await tap(anna, 'Reject Badr');
  await expect(roomWindow(badr, 'Camera Anna')).toContainText('Camera watch rejected');
  // `isMoving` returns a function to be polled; here it is called once, since the picture must
  // already be still.
  expect(await isMoving(badr, 'Camera Anna')()).toBe(false);
  await expect(roomWindow(badr, 'My camera')).toContainText('1 watching');
  // One viewer each: Hana watches Anna, and Anna watches Badr. The rejected request has not
  // changed the counts.
  await expect(roomWindow(anna, 'My camera')).toContainText('1 watching');

  // The menu was opened before the camera was stopped.
  const menu = await openMenuOf(hana, 'Anna');
  await tap(anna, 'Stop camera');
  await expect(roomWindow(anna, 'My camera')).toBeHidden();
  await expect(roomWindow(hana, 'Camera Anna')).toBeHidden();
  await menu.getByRole('button', { name: 'Watch camera' }).tap();
  await expect(roomWindow(hana, 'Camera Anna')).toContainText('There is no active camera');
  // Anna has stopped her own camera, which must not interrupt the video that she receives from
  // Badr.
  expect(await isMoving(anna, 'Camera Badr')()).toBe(true);
  await badr.context().close();
  await expect(roomWindow(anna, 'Camera Badr')).toBeHidden();
});

test('two users who accept each other at the same time both see a video', async ({
  browser,
  baseURL,
  service,
}) => {
  test.slow();
  const anna = await openPhone(browser, baseURL!, 'Anna');
  const badr = await openPhone(browser, baseURL!, 'Badr');
  for (const phone of [anna, badr]) {
    await tap(phone, 'More');
    await tap(phone, 'Start camera');
    await expectPicture(phone, 'My camera');
    await tap(phone, 'Users 2');
  }
  // Simulates a slow network: neither has received the other's signals when it starts to send its camera.
  const delayedPushes: (() => void)[] = [];
  let isSlow = true;
  for (const member of service.state.room('1003').members.values()) {
    const receive = member.receive.bind(member);
    const receiveLater = (push: Push) => {
      // Holds back signals and acceptances. Other pushes, such as the camera requests, must pass,
      // or neither user could accept.
      const isFromOther = push.op === 'WEBRTC_SIGNAL_EVENT' || push.data.type === 'accepted';
      if (isSlow && isFromOther) delayedPushes.push(() => receive(push));
      else receive(push);
    };
    Object.assign(member, { receive: receiveLater });
  }
  await tap(anna, 'Watch camera Badr');
  await tap(badr, 'Watch camera Anna');
  await tap(anna, 'Accept Badr');
  await tap(badr, 'Accept Anna');
  await expect(roomWindow(anna, 'My camera')).toContainText('1 watching');
  await expect(roomWindow(badr, 'My camera')).toContainText('1 watching');
  // Cleared before the queue is delivered: pushes that follow from it would otherwise join the
  // queue after the loop and be lost.
  isSlow = false;
  for (const deliver of delayedPushes) deliver();
  await expectPicture(anna, 'Camera Badr');
  await expectPicture(badr, 'Camera Anna');
});

test('the room can be used while the camera code is still loading', async ({ page }) => {
  let isDown = true;
  await page.route(/cameras_and_calls/, (route) => (isDown ? route.abort() : route.fallback()));
  await page.context().grantPermissions(['camera']);
  await openHome(page, 'English');
  // Registered before the room is entered, because the request may fail before a later listener
  // exists.
  const attempt = page.waitForEvent('requestfailed');
  await enterRoom(page, 'Poetry Night', 'Anna');
  await attempt;
  const allowCamera = await holdCamera(page);
  await tap(page, 'More');
  await tap(page, 'Start camera');
  // The code becomes available after the tap on "Start camera", so that the tap has to be
  // remembered until loading succeeds.
  isDown = false;
  // The window has to appear while the permission is still pending; the picture follows when it is
  // granted.
  await expect(roomWindow(page, 'My camera')).toContainText('Camera available');
  await allowCamera();
  await expectPicture(page, 'My camera');
});
