import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { type Browser, chromium } from '@playwright/test';
import { startGateway } from '../../gateway/server';
import playwright from '../../playwright.config';
import { startService } from '../../service/service';
import { enterRoom, openHome } from '../browser/app';
import { PeerNetwork } from '../browser/peer_network';
import { SOUND_RATE, writeSound } from '../browser/sound';
import { openPhone } from './phone_in_room';

declare global {
  /** All peer connections that the page has created. */
  var links: RTCPeerConnection[];
}

const MEASURED_S = 60;
const PER_HOUR = 3600 / MEASURED_S;
/** After this time, the page has finished all work caused by opening a screen or by the end of speech. */
const SETTLING_MS = 20_000;
const LISTENERS = 6;
/** The phone's radio stays awake for this long, so messages in this time wake it only once. */
const RADIO_AWAKE_MS = 2000;

/**
 * Measures the data and battery that an evening in a room costs. Everything is counted outside the
 * app: by a proxy in front of the gateway, from the statistics of the peer connections, and from the
 * frames that the browser draws.
 */
export async function run(): Promise<void> {
  const service = await startService();
  const gateway = await startGateway({ serviceUrl: service.url });
  const { args = [], ...options } = playwright.use!.launchOptions!;
  const speech = `--use-file-for-fake-audio-capture=${await writeSpeech()}`;
  const browser = await chromium.launch({ ...options, args: [...args, speech] });
  const enter = (room: string, nickname: string) =>
    openVisitor(browser, gateway.url, room, nickname);
  // Opened one at a time, since a busy machine would open several pages too slowly.
  const omar = await enter('Poetry Night', 'Omar');
  const mona = await enter('Poetry Night', 'Mona');
  const lina = await enter('Gulf Diwan', 'Lina');
  const results = [measureVoice(omar, mona), measureSilence(lina), measureList(gateway.url)];
  for (const result of await Promise.all(results)) console.log(result);
  await browser.close();
  await gateway.close();
  await service.close();
}

/** Measures speech over the relay, then a muted speaker who has a link to a listener. */
async function measureVoice(speaker: Visitor, listener: Visitor): Promise<string> {
  const networks = await Promise.all(
    [speaker, listener].map(({ page }) => PeerNetwork.forPhone(page)),
  );
  for (const network of networks) await network.cut();
  await speaker.page.getByRole('button', { name: 'Request mic' }).tap();
  await sleep(SETTLING_MS);
  const [speakerTraffic, listenerTraffic] = await Promise.all(
    [speaker, listener].map(({ line }) => line.measure()),
  );

  for (const network of networks) await network.restore();
  await speaker.page.waitForFunction(
    () => links.some(({ connectionState }) => connectionState === 'connected'),
    null,
    { timeout: 120_000 },
  );
  await speaker.page.getByRole('button', { name: 'Mute', exact: true }).first().tap();
  await sleep(SETTLING_MS);
  const before = await speaker.page.evaluate(sentOverLinks);
  await sleep(MEASURED_S * 1000);
  const after = await speaker.page.evaluate(sentOverLinks);
  const hourly = (unit: 'bytes' | 'packets') => (after[unit] - before[unit]) * PER_HOUR * LISTENERS;
  return (
    `An hour over the relay costs ${megabytes(speakerTraffic!.up * PER_HOUR)} to speak, ` +
    `${megabytes(listenerTraffic!.down * PER_HOUR)} to listen; an hour on the mic, muted and linked to ` +
    `${LISTENERS} listeners, ${megabytes(hourly('bytes'))} in ${hourly('packets')} packets`
  );
}

async function measureSilence({ line }: Visitor): Promise<string> {
  await sleep(SETTLING_MS);
  const { wakes } = await line.measure();
  return `In a quiet room the radio wakes ${wakes * PER_HOUR} times an hour`;
}

async function measureList(url: string): Promise<string> {
  // Uses a separate browser, since frames can only be counted for a whole browser.
  const browser = await chromium.launch(playwright.use!.launchOptions);
  const page = await openPhone(browser, url);
  await openHome(page, 'English');
  await page.getByRole('button', { name: /^All/ }).tap();
  await sleep(SETTLING_MS);
  await browser.startTracing(page, { categories: ['disabled-by-default-devtools.timeline.frame'] });
  await sleep(MEASURED_S * 1000);
  const trace: { traceEvents: { name: string }[] } = JSON.parse(
    String(await browser.stopTracing()),
  );
  await browser.close();
  const frames = trace.traceEvents.filter(({ name }) => name === 'DrawFrame').length;
  return `With the list of rooms open, ${(frames / MEASURED_S).toFixed(1)} frames a second are drawn`;
}

type Visitor = Awaited<ReturnType<typeof openVisitor>>;

async function openVisitor(browser: Browser, url: string, room: string, nickname: string) {
  const line = await startTrafficCounter(url);
  const page = await openPhone(browser, line.url, ['microphone']);
  await page.addInitScript(recordLinks);
  await openHome(page, 'English');
  await enterRoom(page, room, nickname);
  return { page, line };
}

/** Starts a proxy in front of the gateway that counts the traffic on the app's WebSockets. */
async function startTrafficCounter(url: string) {
  const traffic = { up: 0, down: 0, wakes: 0 };
  let lastTrafficAt = 0;
  const count = (direction: 'up' | 'down', bytes: number) => {
    const now = performance.now();
    if (now - lastTrafficAt > RADIO_AWAKE_MS) traffic.wakes += 1;
    lastTrafficAt = now;
    traffic[direction] += bytes;
  };
  const server = createServer((phone) => {
    const gateway = connect(Number(new URL(url).port), '127.0.0.1');
    let isTunnel = false;
    phone.on('data', (bytes) => {
      isTunnel ||= /^GET \/tunnel\/(tcp|udp)/.test(bytes.toString('latin1'));
      if (isTunnel) count('up', bytes.length);
    });
    gateway.on('data', (bytes) => {
      if (isTunnel) count('down', bytes.length);
    });
    phone.pipe(gateway).on('error', () => phone.destroy());
    gateway.pipe(phone).on('error', () => gateway.destroy());
  });
  server.listen(0, '127.0.0.1').unref();
  await once(server, 'listening');
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async measure() {
      const { up, down, wakes } = traffic;
      await sleep(MEASURED_S * 1000);
      return { up: traffic.up - up, down: traffic.down - down, wakes: traffic.wakes - wakes };
    },
  };
}

/** Runs in the page before its own scripts: records all peer connections. */
function recordLinks(): void {
  globalThis.links = [];
  globalThis.RTCPeerConnection = class extends RTCPeerConnection {
    constructor(configuration?: RTCConfiguration) {
      super(configuration);
      links.push(this);
    }
  };
}

/** Runs in the page. */
async function sentOverLinks() {
  const sent = { bytes: 0, packets: 0 };
  for (const link of links) {
    for (const report of (await link.getStats()).values()) {
      if (report.type !== 'transport') continue;
      sent.bytes += report.bytesSent;
      sent.packets += report.packetsSent;
    }
  }
  return sent;
}

const megabytes = (bytes: number) => `${(bytes / 1e6).toFixed(1)} MB`;

/**
 * Synthesizes speech-like audio, with the volume and spectrum of speech: vowels of changing pitch, breath
 * between them, and a pause after each sentence.
 */
function writeSpeech(): Promise<string> {
  const VOWELS = [
    [700, 1200, 2500],
    [300, 2300, 3000],
    [350, 800, 2400],
    [500, 1800, 2500],
    [550, 900, 2500],
  ];
  const SYLLABLE = 0.22 * SOUND_RATE;
  const SENTENCE = 12;
  const resonators = [0, 1, 2].map(() => [0, 0] as [number, number]);
  let phase = 0;
  return writeSound(30, (i) => {
    const syllable = Math.floor(i / SYLLABLE);
    const part = (i % SYLLABLE) / SYLLABLE;
    const isPause = syllable % SENTENCE > SENTENCE - 4;
    const noise = Math.random() - 0.5;
    phase += (115 + 25 * Math.sin(syllable) + 15 * part) / SOUND_RATE;
    const isPulse = phase >= 1;
    phase %= 1;
    const voice = isPause ? 0 : Math.sin(Math.PI * part) * ((isPulse ? 60 : 0) + noise);
    const formants = VOWELS[(syllable * 7) % VOWELS.length]!.map((hertz, at) => {
      const resonator = resonators[at]!;
      const damping = Math.exp((-Math.PI * 90) / SOUND_RATE);
      const next =
        voice +
        2 * damping * Math.cos((2 * Math.PI * hertz) / SOUND_RATE) * resonator[0] -
        damping ** 2 * resonator[1];
      resonators[at] = [next, resonator[0]];
      return next / (at + 1);
    });
    return 10 * formants.reduce((sum, each) => sum + each) + 20 * noise;
  });
}
