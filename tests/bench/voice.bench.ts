import { setTimeout as sleep } from 'node:timers/promises';
import { type Browser, chromium, type Page } from '@playwright/test';
import { startGateway } from '../../gateway/server';
import playwright from '../../playwright.config';
import { startService } from '../../service/service';
import type { VoiceRelay } from '../../service/voice/voice_relay';
import { enterRoom, openHome } from '../browser/app';
import { PeerNetwork } from '../browser/peer_network';
import { recordSound, writeTone } from '../browser/sound';
import { atMost } from './limits';
import { median } from './median';
import { openPhone } from './phone_in_room';
import { openPlainVoice } from './plain_voice';

const TONE = 1000;
/** The pitch of a continuous tone from the listener's microphone, in hertz. */
const HUM = 500;
const SOUNDS = 8;
const SPEECH_S = 60;
/** After this time, the page has finished all work caused by opening the screen and the microphone. */
const SETTLING_MS = 5000;
/** One chunk of microphone audio, one frame, and the four frames that are buffered before playback. */
const MAX_DELAY_MS = 128 + 60 + 240;

/** Measures the delay of speech between two phones in a room, and the CPU time that speech costs them. */
export async function run(): Promise<void> {
  const service = await startService();
  const gateway = await startGateway({ serviceUrl: service.url });
  const tones = await writeTone(TONE, 0.5, 2);
  const browsers = await Promise.all([launch(tones), launch(await writeTone(HUM)), launch(tones)]);
  const speaker = await enter(browsers[0], gateway.url, 'Omar');
  const listener = await enter(browsers[1], gateway.url, 'Mona');
  const links = await Promise.all([speaker, listener].map((phone) => PeerNetwork.forPhone(phone)));
  // First measures without links between the phones, so that all
  // speech takes the slower route over the relay.
  for (const link of links) await link.cut();
  losePackets(service.state.voice);
  const endPlain = await openPlainVoice(browsers[2], gateway.url);
  await speaker.getByRole('button', { name: 'Request mic' }).tap();
  await sleep(SETTLING_MS);

  const before = await Promise.all(browsers.map(pageSeconds));
  await sleep(SPEECH_S * 1000);
  const after = await Promise.all(browsers.map(pageSeconds));
  const [speaking, listening, plain] = after.map((end, i) => ((end - before[i]!) / SPEECH_S) * 100);

  const delays = await measureDelays(speaker, listener);
  const slowest = Math.round(Math.max(...delays));
  const cost = (speaking! + listening!) / plain!;
  console.log(
    `A minute of speech with 50 packets in 1,000 lost: ${slowest} ms from ` +
      `microphone to loudspeaker (${atMost(MAX_DELAY_MS + 60, slowest)}); speaking costs the page ` +
      `${speaking!.toFixed(1)} % of a core, listening ${listening!.toFixed(1)} %, together ` +
      `${cost.toFixed(2)} x a plain page that does both (${atMost(2.25, cost)})`,
  );

  for (const link of links) await link.restore();
  await listener.waitForFunction((tone) => soundingFrom(tone) === 'link', TONE, {
    timeout: 120_000,
  });
  const linked = await measureDelays(speaker, listener);
  const share = Math.round((median(linked) / median(delays)) * 100);
  console.log(
    `From phone to phone it takes ${share} % of the ` +
      `relay's time (${atMost(50, share)}): ${Math.round(median(linked))} instead of ${Math.round(median(delays))} ms`,
  );

  await speaker.getByRole('button', { name: 'Lower mic' }).first().tap();
  await listener.getByRole('button', { name: 'Request mic' }).tap();
  await speaker.waitForFunction((hum) => soundingFrom(hum) === 'link', HUM, { timeout: 120_000 });
  const silence = speaker.evaluate(longestSilence, HUM);
  for (const link of links) await link.cut();
  const silentMs = Math.round(await silence);
  console.log(
    `When the way from phone to phone breaks, the other one is silent for ${silentMs} ` +
      `ms (${atMost(1000, silentMs)})`,
  );
  await Promise.all(browsers.map((browser) => browser.close()));
  endPlain();
  await gateway.close();
  await service.close();
}

/** Measures the milliseconds from one phone's microphone to the other's loudspeaker. */
async function measureDelays(speaker: Page, listener: Page): Promise<number[]> {
  const delays: number[] = [];
  for (let sound = 0; sound < SOUNDS; sound++) {
    const [spokenAt, heardAt] = await Promise.all([
      speaker.evaluate(() => nextSound('microphone')),
      listener.evaluate(() => nextSound('output')),
    ]);
    delays.push(heardAt - spokenAt);
  }
  return delays;
}

/**
 * Runs in the page: measures the longest gap in a continuous tone, until the tone has come over the relay for
 * 3 s.
 */
async function longestSilence(hertz: number): Promise<number> {
  let longest = 0;
  let lastSound = performance.now();
  let relayedSince = Number.POSITIVE_INFINITY;
  while (performance.now() - relayedSince < 3000) {
    await new Promise((resolve) => setTimeout(resolve, 10));
    const from = soundingFrom(hertz);
    const now = performance.now();
    longest = Math.max(longest, now - lastSound);
    if (from !== 'silence') lastSound = now;
    if (from === 'relay') relayedSince = Math.min(relayedSince, now);
  }
  return longest;
}

function launch(sound: string): Promise<Browser> {
  const options = playwright.use!.launchOptions!;
  const args = [...options.args!, `--use-file-for-fake-audio-capture=${sound}`];
  return chromium.launch({ ...options, args });
}

async function enter(browser: Browser, url: string, nickname: string): Promise<Page> {
  const page = await openPhone(browser, url, ['microphone']);
  await page.addInitScript(recordSound);
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', nickname);
  return page;
}

/** Drops every 20th packet on its way to the relay. */
function losePackets(relay: VoiceRelay): void {
  const speak = relay.speak.bind(relay);
  let packets = 0;
  relay.speak = (speaker, speech) => {
    if (++packets % 20 !== 0) speak(speaker, speech);
  };
}

/** The CPU time of the browser's pages, in seconds. */
async function pageSeconds(browser: Browser): Promise<number> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  await session.detach();
  return processInfo
    .filter(({ type }) => type === 'renderer')
    .reduce((sum, { cpuTime }) => sum + cpuTime, 0);
}
