import type { AddressInfo } from 'node:net';
import type { Browser } from '@playwright/test';
import { WebSocketServer } from 'ws';
import { SPEECH_CONTEXT_OPTIONS } from '../../src/platform/web/speech_context';
import { openPhone } from './phone_in_room';

/** Collects 60 ms of microphone audio for each packet, and plays the packets that come back. */
const WORKLET = `
  registerProcessor('voice', class extends AudioWorkletProcessor {
    spoken = [];
    heard = [];
    constructor() {
      super();
      this.port.onmessage = ({ data }) => this.heard.push(...new Int16Array(data));
    }
    process([[input = []]], [[output]]) {
      for (const sample of input) this.spoken.push(sample * 32767);
      if (this.spoken.length >= sampleRate * 0.06) {
        this.port.postMessage(Int16Array.from(this.spoken.splice(0)));
      }
      this.heard.splice(0, output.length).forEach((sample, at) => (output[at] = sample / 32767));
      return true;
    }
  });`;

/**
 * The baseline for voice: opens a page that only sends the microphone's audio over a WebSocket, plays the
 * echo and shows its volume. Returns a function that closes the page's server.
 */
export async function openPlainVoice(browser: Browser, url: string): Promise<() => void> {
  const server = new WebSocketServer({ port: 0 });
  server.on('connection', (phone) => phone.on('message', (packet) => phone.send(packet)));
  const page = await openPhone(browser, url, ['microphone', 'local-network-access']);
  // Browsers only allow the microphone on secure origins, such as this one.
  await page.route('/', (route) => route.fulfill({ contentType: 'text/html', body: '<meter>' }));
  await page.goto('/');
  const { port } = server.address() as AddressInfo;
  await page.evaluate(sendMicrophone, [WORKLET, port, SPEECH_CONTEXT_OPTIONS] as const);
  return () => server.close();
}

/** Runs in the page. Resolves when the first echo arrives. */
async function sendMicrophone([worklet, port, options]: readonly [
  string,
  number,
  AudioContextOptions,
]): Promise<void> {
  const socket = new WebSocket(`ws://127.0.0.1:${port}`);
  socket.binaryType = 'arraybuffer';
  await new Promise((resolve, reject) => {
    socket.onopen = resolve;
    socket.onerror = reject;
  });
  const mediaStream = await navigator.mediaDevices.getUserMedia({ audio: true });
  const context = new AudioContext(options);
  const script = new Blob([worklet], { type: 'text/javascript' });
  await context.audioWorklet.addModule(URL.createObjectURL(script));
  const voice = new AudioWorkletNode(context, 'voice', { outputChannelCount: [1] });
  context.createMediaStreamSource(mediaStream).connect(voice).connect(context.destination);
  voice.port.onmessage = ({ data }) => socket.send(data);
  const meter = document.querySelector('meter')!;
  await new Promise<void>((resolve) => {
    socket.onmessage = ({ data }) => {
      meter.value = Math.max(...new Int16Array(data)) / 32767;
      voice.port.postMessage(data);
      if (meter.value > 0) resolve();
    };
  });
}
