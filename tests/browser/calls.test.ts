/*
 * Runs voice and video calls between two browser phones and checks what both show while
 * connections, signals and cameras fail. The tests work through the buttons of the pages, but also
 * reach into the member objects of the service to inject pushes or to drop a connection. A call
 * starts from the caller's menu for the other user, and the other phone has to accept it. From
 * then on the call window is found by its title, and a running clock in it counts as proof that
 * the phones are connected.
 */
import type { Locator, Page } from '@playwright/test';
import { Push } from '../../service/protocol/push';
import type { Member } from '../../service/rooms/member';
import { expect, memberOf, openMenuOf, test, tr } from './app';
import { PeerNetwork } from './peer_network';
import { expectPicture, openPhone, roomWindow } from './video_windows';

const tap = (phone: Page, name: string | RegExp) =>
  phone.getByRole('button', { name, exact: true }).tap();

/**
 * Opens a private conversation first, because the call buttons are tapped there. It returns after
 * the tap, while the other phone still has to accept.
 */
async function call(phone: Page, nickname: string, kind: 'Voice call' | 'Video call') {
  const menu = await openMenuOf(phone, nickname);
  await menu.getByRole('button', { name: 'New private message' }).tap();
  await tap(phone, kind);
}

const CALL = /^(Video|Voice) call/;
const panel = (phone: Page) => roomWindow(phone, CALL);
/**
 * Matches a clock such as 00:07, so a window that shows just "Reconnecting" does not pass.
 */
const expectConnected = (phone: Page) => expect(panel(phone)).toContainText(/\d\d:\d\d/);

/** Resolves with the id of the next call that rings for the member. */
function nextCallId(member: Member): Promise<unknown> {
  // Bound to the member, because the wrapper below calls it as a plain function and `this` would
  // be lost.
  const receive = member.receive.bind(member);
  return new Promise((resolve) => {
    Object.assign(member, {
      receive(push: Push) {
        if (push.op === 'CALL_RING') resolve(push.data.callId);
        // A shorthand method does not bind its own name, so this calls the saved original rather
        // than itself. Without it the phone would not ring.
        receive(push);
      },
    });
  });
}

test('a video call survives lost connections and invalid signals', async ({
  browser,
  baseURL,
  service,
}) => {
  // Both phones render and encode video on the same machine.
  test.slow();
  const anna = await openPhone(browser, baseURL!, 'Anna');
  const badr = await openPhone(browser, baseURL!, 'Badr');
  const phones = [anna, badr];
  const peerNetwork = await PeerNetwork.forPhone(badr);
  const annaMember = memberOf(service, '1003', 'Anna')!;
  const badrMember = memberOf(service, '1003', 'Badr')!;
  // Starts listening before the call is made. The promise is awaited later, when the ring has long
  // passed.
  const callId = nextCallId(badrMember);
  await call(anna, 'Badr', 'Video call');
  const question = badr.getByRole('dialog', { name: 'Incoming video call' });
  await expect(question).toContainText('Anna');
  await question.getByRole('button', { name: 'Accept' }).tap();
  for (const phone of phones) {
    await expectConnected(phone);
    await expectPicture(phone, CALL);
  }

  const scope = { scope: 'call', callId: await callId };
  // Both directions are tried, so the caller and the called phone each get signals that name the
  // other as sender.
  for (const [member, peer] of [
    [annaMember, badrMember],
    [badrMember, annaMember],
  ] as const) {
    for (const invalidSignal of [
      { kind: 'offer', sdp: 'x'.repeat(1_000_000) },
      { kind: 'offer', sdp: 'v=0\nm=audio nonsense' },
      { kind: 'answer', sdp: 'v=0\nm=audio nonsense' },
      { kind: 'candidate', candidate: 'candidate:nonsense' },
      { kind: 'bye', callId: 'another' },
      { kind: 'bye', fromNameId: 12 },
      // This signal is valid: it makes the caller send a second offer.
      { kind: 'renegotiate' },
    ]) {
      // The invalid fields come last and win over the defaults: `callId: 'another'` replaces the
      // real id, and `fromNameId: 12` replaces the peer. If a phone obeyed such a "bye", the call
      // would end and the checks below would fail.
      const signal = { ...scope, fromNameId: peer.nameId, ...invalidSignal };
      member.receive(new Push('WEBRTC_SIGNAL_EVENT', signal));
    }
  }

  // The call continues without the server, but needs it to reconnect when the link between the phones is lost.
  badrMember.disconnect?.();
  // A reconnected user gets a new member object. While there is none, `??` yields the old one, so
  // a mere absence does not count as a reconnection.
  await expect
    .poll(() => (memberOf(service, '1003', 'Badr') ?? badrMember) !== badrMember)
    .toBe(true);
  await expect(panel(anna)).toContainText(/\d\d:\d\d/);
  await peerNetwork.cut();
  await expect(panel(anna)).toContainText('Reconnecting');
  await peerNetwork.restore();
  for (const phone of phones) {
    await expectConnected(phone);
    await expectPicture(phone, CALL);
  }
  await tap(anna, 'End');
  for (const phone of phones) await expect(panel(phone)).toBeHidden();
});

test('an active call or camera is shown on every screen, and can be ended there', async ({
  browser,
  baseURL,
}) => {
  const anna = await openPhone(browser, baseURL!, 'Anna');
  const badr = await openPhone(browser, baseURL!, 'Badr');
  await tap(anna, 'More');
  await tap(anna, 'Start camera');
  await call(anna, 'Badr', 'Voice call');
  await tap(badr, 'Accept');
  await expectConnected(anna);

  // Leaves the room screen on both phones, so the controls below are the ones offered outside the
  // room.
  for (const phone of [anna, badr]) {
    await tap(phone, 'Menu');
    await phone.getByText('Personal settings').tap();
  }
  const below = anna.locator('#below');
  // The name and the clock are separate elements whose texts are joined without a space, as in
  // "Badr00:05".
  await expect(below).toContainText(/Badr\d\d:\d\d/);
  await below.getByRole('button', { name: 'Mic' }).tap();
  await expect(below.getByRole('button', { name: 'Mic' })).toHaveAttribute('aria-pressed', 'false');
  await below.getByRole('button', { name: 'Stop camera' }).tap();
  await below.getByRole('button', { name: 'End' }).tap();
  await expect(below.getByRole('region')).toHaveCount(0);
  await expect(badr.locator('#below')).toContainText('The call has ended');
});

/** Simulates that the device stops the camera of this video, with or without another camera. */
async function takeCamera(picture: Locator, { hasOther }: { hasOther: boolean }): Promise<void> {
  await picture.evaluate((video: HTMLVideoElement, hasOther) => {
    const media = navigator.mediaDevices;
    const none = async () => {
      throw new DOMException('There is none', 'NotFoundError');
    };
    // Replaced before the track ends, because the page may ask for another camera as soon as it
    // learns of the end.
    if (!hasOther) media.getUserMedia = none;
    const [track] = (video.srcObject as MediaStream).getVideoTracks();
    track?.stop();
    // `stop()` does not fire "ended" by itself, so the event that a real device failure causes is
    // sent by hand.
    track?.dispatchEvent(new Event('ended'));
  }, hasOther);
}

test('if the camera fails during a video call, the phone uses its other camera, or shows the camera as off', async ({
  browser,
  baseURL,
}) => {
  test.slow();
  const anna = await openPhone(browser, baseURL!, 'Anna');
  const badr = await openPhone(browser, baseURL!, 'Badr');
  await call(anna, 'Badr', 'Video call');
  await tap(badr, 'Accept');
  await expectPicture(badr, CALL);
  const ownPicture = panel(anna).getByLabel('My camera');
  await takeCamera(ownPicture, { hasOther: true });
  await expectPicture(badr, CALL);
  await expect(ownPicture).toBeVisible();

  await takeCamera(ownPicture, { hasOther: false });
  await expect(panel(anna).getByText('Camera off')).toBeVisible();
  await expect(anna.getByText(tr('call_without_camera')).first()).toBeVisible();
  const isDark = () =>
    panel(badr)
      .locator('video')
      .first()
      .evaluate((video: HTMLVideoElement) => {
        // Shrinks the frame to one pixel and takes its brightest colour channel. A pixel of (12,
        // 9, 10, 255) gives 12 and counts as dark; `slice` drops the alpha value, which would make
        // the maximum 255.
        const drawing = new OffscreenCanvas(1, 1).getContext('2d')!;
        drawing.drawImage(video, 0, 0, 1, 1);
        return Math.max(...drawing.getImageData(0, 0, 1, 1).data.slice(0, 3)) < 20;
      });
  await expect.poll(isDark).toBe(true);

  await tap(badr, 'More');
  await tap(badr, 'Start camera');
  // Outside a call there is no window worth keeping without a picture, so here the window closes
  // instead of showing the camera as off.
  await takeCamera(roomWindow(badr, 'My camera').locator('video'), { hasOther: false });
  await expect(badr.getByText('No camera was found on this device')).toBeVisible();
  await expect(roomWindow(badr, 'My camera')).toBeHidden();
});
