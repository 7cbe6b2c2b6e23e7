import type { Browser, Page } from '@playwright/test';
import { Push } from '../../service/protocol/push';
import type { Member } from '../../service/rooms/member';
import { enterRoom, expect, openHome, test } from './app';
import { PeerNetwork } from './links';

async function openPhone(browser: Browser, url: string, nickname: string, permissions: string[]) {
  const phone = await (await browser.newContext({ baseURL: url, permissions })).newPage();
  const network = await PeerNetwork.of(phone);
  await openHome(phone, 'English');
  await enterRoom(phone, 'Poetry Night', nickname);
  return { phone, network };
}

const tap = (phone: Page, name: string | RegExp) =>
  phone.getByRole('button', { name, exact: true }).tap();

async function call(phone: Page, nickname: string, kind: 'Voice call' | 'Video call') {
  await tap(phone, /^Users/);
  await phone.getByRole('complementary').getByRole('button', { name: nickname }).first().tap();
  await tap(phone, kind);
}

const panel = (phone: Page) => phone.getByRole('region', { name: /^(Video|Voice) call/ });
const talks = (phone: Page) => expect(panel(phone)).toContainText(/\d\d:\d\d/, { timeout: 30_000 });

/** Whether the other one's picture goes on. */
const isMoving = (phone: Page) => async () => {
  const picture = panel(phone).locator('video').first();
  if ((await picture.count()) === 0) return false;
  const time = () => picture.evaluate((video: HTMLVideoElement) => video.currentTime);
  const before = await time();
  await phone.waitForTimeout(300);
  return (await time()) > before;
};

/** The id of the next call that rings there. */
function ringAt(member: Member): Promise<unknown> {
  const receive = member.receive.bind(member);
  return new Promise((resolve) => {
    Object.assign(member, {
      receive(push: Push) {
        if (push.op === 'CALL_RING') resolve(push.data.callId);
        receive(push);
      },
    });
  });
}

test('a video call outlasts a lost way between the phones, and nonsense from others', async ({
  browser,
  baseURL,
  service,
}) => {
  const allowed = ['camera', 'microphone'];
  const anna = await openPhone(browser, baseURL!, 'Anna', allowed);
  const badr = await openPhone(browser, baseURL!, 'Badr', allowed);
  const phones = [anna.phone, badr.phone];
  const memberOf = (name: string) =>
    [...service.state.room('1003').members.values()].find(({ nickname }) => nickname === name)!;
  const [annaHere, badrHere] = [memberOf('Anna'), memberOf('Badr')];
  const callId = ringAt(badrHere);
  await call(anna.phone, 'Badr', 'Video call');
  const question = badr.phone.getByRole('dialog', { name: 'Incoming video call' });
  await expect(question).toContainText('Anna');
  await question.getByRole('button', { name: 'Accept' }).tap();
  for (const phone of phones) {
    await talks(phone);
    await expect.poll(isMoving(phone)).toBe(true);
  }

  const scope = { scope: 'call', callId: await callId };
  for (const [member, peer] of [
    [annaHere, badrHere],
    [badrHere, annaHere],
  ] as const) {
    for (const nonsense of [
      { kind: 'offer', sdp: 'x'.repeat(1_000_000) },
      { kind: 'offer', sdp: 'v=0\nm=audio nonsense' },
      { kind: 'answer', sdp: 'v=0\nm=audio nonsense' },
      { kind: 'candidate', candidate: 'candidate:nonsense' },
      { kind: 'bye', callId: 'another' },
      { kind: 'bye', fromNameId: 12 },
      // Not nonsense: it asks the caller for a second offer.
      { kind: 'renegotiate' },
    ]) {
      const signal = { ...scope, fromNameId: peer.nameId, ...nonsense };
      member.receive(new Push('WEBRTC_SIGNAL_EVENT', signal));
    }
  }
  await badr.network.cut();
  await expect(panel(anna.phone)).toContainText('Reconnecting', { timeout: 20_000 });
  await badr.network.mend();
  for (const phone of phones) {
    await talks(phone);
    await expect.poll(isMoving(phone)).toBe(true);
  }
  await tap(anna.phone, 'End');
  for (const phone of phones) await expect(panel(phone)).toBeHidden();
});
