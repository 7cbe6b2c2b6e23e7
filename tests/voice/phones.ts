import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page } from '@playwright/test';
import { build } from 'vite';
import { startGateway } from '../../gateway/server';
import { startService } from '../../service/service';

export const ROOM = '1003';

/** A service, and phones that are in its rooms without a screen. */
export async function startPhones() {
  const directory = await mkdtemp(join(tmpdir(), 'voice-'));
  await build({
    configFile: false,
    logLevel: 'error',
    root: import.meta.dirname,
    worker: { format: 'es' },
    build: { outDir: directory, target: 'es2022', assetsDir: 'bundle' },
  });
  const service = await startService();
  const gateway = await startGateway({
    serviceUrl: service.url,
    appDirectory: directory,
    pictureDirectory: join(directory, 'pictures'),
  });
  return {
    service,
    async open(browser: Browser, nickname: string): Promise<Page> {
      const context = await browser.newContext({ permissions: ['microphone'] });
      const page = await context.newPage();
      // The runner of the benchmarks names functions through this helper.
      await page.addInitScript('globalThis.__name = (named) => named;');
      await page.addInitScript(listen);
      await page.goto(gateway.url);
      // Browsers keep a page silent until it is touched.
      await page.mouse.click(5, 5);
      await page.evaluate(([name, room]) => phone.enter(name!, room!), [nickname, ROOM]);
      return page;
    },
    async close(): Promise<void> {
      await gateway.close();
      await service.close();
      await rm(directory, { recursive: true });
    },
  };
}

export type Phones = Awaited<ReturnType<typeof startPhones>>;

declare global {
  /** How loud the page's output is around this pitch, in decibels. */
  var loudness: (hertz: number) => number;
  /** How many microphones the page holds open. */
  var openMicrophones: () => number;
  /** Waits for the next sound after a silence and returns its time. The page does nothing else. */
  var nextSound: (at: 'microphone' | 'output') => number;
}

/** Runs in the page before its own scripts: finds its microphones and what leads to the loudspeaker. */
function listen(): void {
  const tracks: MediaStreamTrack[] = [];
  const sources = { microphone: [] as AudioNode[], output: [] as AudioNode[] };
  const ears = new Map<AudioNode, AnalyserNode>();
  const connect = AudioNode.prototype.connect as (this: AudioNode, ...to: unknown[]) => AudioNode;

  AudioNode.prototype.connect = function (this: AudioNode, ...to: unknown[]) {
    if (to[0] instanceof AudioDestinationNode) sources.output.push(this);
    if (this instanceof MediaStreamAudioSourceNode) sources.microphone.push(this);
    return connect.apply(this, to);
  } as typeof AudioNode.prototype.connect;

  const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  navigator.mediaDevices.getUserMedia = async (wish) => {
    const stream = await open(wish);
    tracks.push(...stream.getTracks());
    return stream;
  };

  // Listening costs: it begins when a test first asks.
  const earsAt = (place: keyof typeof sources) =>
    sources[place].map((source) => {
      const ear =
        ears.get(source) ?? new AnalyserNode(source.context, { smoothingTimeConstant: 0 });
      if (!ears.has(source)) connect.call(source, ear);
      ears.set(source, ear);
      return ear;
    });

  globalThis.openMicrophones = () => tracks.filter((track) => track.readyState === 'live').length;
  globalThis.loudness = (hertz) =>
    Math.max(
      -200,
      ...earsAt('output').map((ear) => {
        const bins = new Float32Array(ear.frequencyBinCount);
        ear.getFloatFrequencyData(bins);
        return bins[Math.round((hertz * ear.fftSize) / ear.context.sampleRate)]!;
      }),
    );
  globalThis.nextSound = (at) => {
    const samples = new Float32Array(2048);
    const isLoud = () =>
      earsAt(at).some((ear) => {
        ear.getFloatTimeDomainData(samples);
        return samples.subarray(-32).some((sample) => Math.abs(sample) > 0.05);
      });
    let silentSince = Number.POSITIVE_INFINITY;
    for (;;) {
      const now = performance.timeOrigin + performance.now();
      if (!isLoud()) silentSince = Math.min(silentSince, now);
      else if (now - silentSince > 200) return now;
      else silentSince = Number.POSITIVE_INFINITY;
    }
  };
}

/** A sound file of one tone, interrupted so that each `period` begins with this much of it. */
export async function writeTone(hertz: number, seconds = 1, period = seconds): Promise<string> {
  const rate = 48_000;
  const samples = Int16Array.from({ length: period * rate }, (_, i) =>
    i < seconds * rate ? 12_000 * Math.sin((2 * Math.PI * hertz * i) / rate) : 0,
  );
  const header = Buffer.alloc(44);
  header.write('RIFF\0\0\0\0WAVEfmt ', 'latin1');
  header.writeUInt32LE(36 + samples.byteLength, 4);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(rate, 24);
  header.writeUInt32LE(rate * 2, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(samples.byteLength, 40);
  const file = join(await mkdtemp(join(tmpdir(), 'tone-')), 'tone.wav');
  await writeFile(file, Buffer.concat([header, Buffer.from(samples.buffer)]));
  return file;
}
