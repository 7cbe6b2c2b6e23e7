/*
 * Checks over which path a listener gets a speaker's sound: through the relay or over a link
 * between the two phones. Each phone is a browser context with its own `PeerNetwork`, which a test
 * cuts to take the links away, while `stopRelay` swaps out methods of the relay in the test's own
 * process. The tests then poll `soundSource`, which asks the page where the tone comes from, until
 * it answers 'link', 'relay' or 'silence'.
 */
import type { Browser, Page } from '@playwright/test';
import type { VoiceRelay } from '../../service/voice/voice_relay';
import { enterRoom, expect, openHome, openMenuOf } from './app';
import { Targets } from './built_gateway';
import { PeerNetwork } from './peer_network';
import { recordSound } from './sound';
import { TONE, test } from './tone_microphone';

async function openPhone(browser: Browser, url: string, nickname: string) {
  const context = await browser.newContext({ baseURL: url, permissions: ['microphone'] });
  const phone = await context.newPage();
  // The network, the request listener and the init script have to be in place before `openHome`
  // loads the page, because init scripts only run in later navigations and earlier requests would
  // be missed.
  const network = await PeerNetwork.forPhone(phone);
  const scripts: string[] = [];
  phone.on('request', (request) => scripts.push(request.url()));
  await phone.addInitScript(recordSound);
  await openHome(phone, 'English');
  await enterRoom(phone, 'Gulf Diwan', nickname);
  return {
    phone,
    network,
    // The hyphen ends the name, so 'mic' would not match '/bundle/mic_mesh-'.
    hasLoaded: (script: string) => scripts.join().includes(`/bundle/${script}-`),
  };
}

const seats = (phone: Page) => phone.getByRole('list', { name: 'Mic slots' }).getByRole('button');

/** Waits until the seat shows that its speaker is heard, or isn't, by its level bars and its glow. */
async function expectSeatHeard(phone: Page, seat: number, isHeard: boolean) {
  // Seats count from 0, so seat 1 is the second button. If nested spans contain the bars, `first`
  // picks the outermost.
  const avatar = seats(phone).nth(seat).locator('span:has([data-lit])').first();
  const litBars = avatar.locator('[data-lit=true]');
  if (isHeard) {
    await expect(litBars).not.toHaveCount(0);
    await expect(avatar).not.toHaveCSS('box-shadow', 'none');
  } else {
    await expect(litBars).toHaveCount(0);
    await expect(avatar).toHaveCSS('box-shadow', 'none');
  }
}

const soundSource = (phone: Page) => () => phone.evaluate((tone) => soundingFrom(tone), TONE);

test('speakers hear each other either over the relay or over a link, never over both', async ({
  browser,
  baseURL,
}) => {
  const [omar, mona] = await Promise.all([
    openPhone(browser, baseURL!, 'Omar'),
    openPhone(browser, baseURL!, 'Mona'),
  ]);
  const isLinked = (phone: Page) => expect.poll(soundSource(phone)).toBe('link');
  expect(mona.hasLoaded('mic_mesh')).toBe(false);
  await seats(omar.phone).nth(1).tap();
  await isLinked(mona.phone);
  expect(mona.hasLoaded('mic_mesh')).toBe(true);
  // The link exists already, although Mona has only listened so far.
  await seats(mona.phone).nth(3).tap();
  await isLinked(omar.phone);
  await expectSeatHeard(mona.phone, 1, true);

  await omar.network.cut();
  await expect.poll(soundSource(mona.phone)).toBe('relay');
  // The service doesn't report who is speaking.
  await expectSeatHeard(mona.phone, 1, false);
  await omar.network.restore();
  await Promise.all([omar.phone, mona.phone].map(isLinked));
});

/** Makes the relay unreachable until the returned function is called. */
function stopRelay(relay: VoiceRelay): () => void {
  // The functions are saved before they are replaced, so a second call without a restart in
  // between would save the replacements as the originals.
  const { speak, countEndpoints } = relay;
  const { findRelayAddress } = Targets.prototype;
  const refuse = () => {
    throw new Error('The relay is down');
  };
  Object.assign(relay, { speak() {}, countEndpoints: refuse });
  // Changes the prototype, so it affects all `Targets` instances in this process that don't
  // override the method.
  Targets.prototype.findRelayAddress = refuse;
  return () => {
    Object.assign(relay, { speak, countEndpoints });
    Targets.prototype.findRelayAddress = findRelayAddress;
  };
}

test('without the relay, only listeners with a link hear the speaker; once it is back, everybody does', async ({
  browser,
  baseURL,
  service,
}) => {
  test.slow();
  // Stopped before any phone opens, so the first sound can't come through the relay.
  let startRelay = stopRelay(service.state.voice);
  const [omar, mona, ziad] = await Promise.all([
    openPhone(browser, baseURL!, 'Omar'),
    openPhone(browser, baseURL!, 'Mona'),
    openPhone(browser, baseURL!, 'Ziad'),
  ]);
  const expectSource = (phone: Page, from: string) => expect.poll(soundSource(phone)).toBe(from);
  // Without links, Ziad depends on the relay, which makes him the one who shows whether it works.
  await ziad.network.cut();

  await seats(omar.phone).nth(1).tap();
  await expectSource(mona.phone, 'link');
  await expectSource(ziad.phone, 'silence');
  const tapOwnMic = (name: string) =>
    omar.phone.getByRole('button', { name, exact: true }).first().tap();
  await tapOwnMic('Mute');
  await expectSource(mona.phone, 'silence');
  // After this time, a muted speaker's link no longer transfers data.
  await omar.phone.waitForTimeout(12_000);
  await tapOwnMic('Unmute');
  await expectSource(mona.phone, 'link');
  startRelay();
  await expectSource(ziad.phone, 'relay');

  startRelay = stopRelay(service.state.voice);
  await expectSource(ziad.phone, 'silence');
  await expectSource(mona.phone, 'link');
  // A speaker whom nobody can hear doesn't interrupt the other speakers.
  await seats(ziad.phone).nth(3).tap();
  await expect(seats(mona.phone).nth(3)).toContainText('Ziad');
  // The source is read once after this wait, because a poll would already pass on a good first
  // reading and miss a later interruption.
  await mona.phone.waitForTimeout(2000);
  expect(await soundSource(mona.phone)()).toBe('link');
  startRelay();
  await expectSource(ziad.phone, 'relay');
  await expect(omar.phone.getByRole('region', { name: 'Your mic' })).toContainText(
    'You are on mic now',
  );
  await expect(omar.phone.getByText(/Could not open the microphone/)).toBeHidden();
});

test('a user who mutes a call but speaks in the room is still heard by the other person in the call', async ({
  browser,
  baseURL,
}) => {
  const [{ phone: omar }, { phone: mona }] = await Promise.all([
    openPhone(browser, baseURL!, 'Omar'),
    openPhone(browser, baseURL!, 'Mona'),
  ]);
  const tap = (phone: Page, name: string) =>
    phone.getByRole('button', { name, exact: true }).first().tap();
  await seats(omar).nth(1).tap();
  const menu = await openMenuOf(omar, 'Mona');
  await menu.getByRole('button', { name: 'New private message' }).tap();
  await tap(omar, 'Voice call');
  await tap(mona, 'Accept');
  await expect.poll(soundSource(mona)).toBe('link');
  await tap(omar, 'Mic');
  await expect.poll(soundSource(mona)).toBe('silence');
  // The room's panel now offers 'Unmute', so the button in the call has muted the room's
  // microphone too.
  await omar.getByRole('region', { name: 'Your mic' }).getByText('Unmute').tap();
  // Either path will do here, so the test only rules out silence.
  await expect.poll(soundSource(mona)).not.toBe('silence');
});
