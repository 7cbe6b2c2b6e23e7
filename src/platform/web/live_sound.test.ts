import { afterEach, expect, test, vi } from 'vitest';
import { WebLiveSound } from './live_sound';

afterEach(() => vi.unstubAllGlobals());

/** What the browser has opened for sound, and where each sends it. */
let opened: { sink: string; isClosed: boolean }[];
/** Whether the user has touched the page, without which it is silent. */
let userActivation: { hasBeenActive: boolean };
let touch: () => void;

/** A browser that can send the sound of some things to another output, but not that of others. */
function useBrowser(routed: { contexts: boolean; voices: boolean }): void {
  opened = [];
  const device = { kind: 'audiooutput', label: 'Speakerphone', deviceId: 'phone' };
  class Sounding {
    sink = '';
    isClosed = false;
    audioWorklet = { addModule: async () => {} };
    constructor() {
      opened.push(this);
    }
    async play() {}
    async suspend() {}
    resume() {
      return userActivation.hasBeenActive ? Promise.resolve() : new Promise(() => {});
    }
    async close() {
      this.isClosed = true;
    }
  }
  class Routed extends Sounding {
    async setSinkId(id: string) {
      this.sink = id;
    }
  }
  const node = { port: { postMessage() {} }, connect() {}, disconnect() {} };
  userActivation = { hasBeenActive: true };
  const addEventListener = (_: string, listener: () => void) => {
    touch = listener;
  };
  vi.stubGlobal('window', { addEventListener });
  const mediaDevices = { enumerateDevices: async () => [device] };
  vi.stubGlobal('navigator', { mediaDevices, userActivation });
  vi.stubGlobal('MediaStream', class {});
  vi.stubGlobal('AudioWorkletNode', function AudioWorkletNode() {
    return node;
  });
  vi.stubGlobal('AudioContext', routed.contexts ? Routed : Sounding);
  vi.stubGlobal('HTMLAudioElement', routed.voices ? Routed : Sounding);
  vi.stubGlobal('Audio', HTMLAudioElement);
}

const track = {} as MediaStreamTrack;
const { port1: port } = new MessageChannel();

test('all voices follow the chosen output, those that come later too', async () => {
  useBrowser({ contexts: true, voices: true });
  const sound = new WebLiveSound();
  sound.playVoice(track, false);
  expect(await sound.outputs()).toEqual(['speaker']);
  expect([await sound.routeTo('receiver'), sound.output]).toEqual([false, null]);
  expect([await sound.routeTo('speaker'), sound.output]).toEqual([true, 'speaker']);
  sound.playVoice(track, false);
  sound.play(port);
  expect(opened.map(({ sink }) => sink)).toEqual(['phone', 'phone', 'phone']);
});

test.each([
  { contexts: true, voices: false },
  { contexts: false, voices: true },
])('a browser that routes only some of the sound offers no output: %j', async (routed) => {
  useBrowser(routed);
  const sound = new WebLiveSound();
  expect(await sound.outputs()).toEqual([]);
  expect(await sound.routeTo('speaker')).toBe(false);
});

test('nothing is left of a visit after the last speaker is closed', async () => {
  useBrowser({ contexts: true, voices: true });
  const sound = new WebLiveSound();
  const speakers = [sound.play(port), sound.play(port)];
  speakers[0]!.close();
  expect(opened).toMatchObject([{ isClosed: false }]);
  speakers[1]!.close();
  expect(opened).toMatchObject([{ isClosed: true }]);
  sound.play(port).close();
  expect(opened).toMatchObject([{ isClosed: true }, { isClosed: true }]);
});

test('a page that was loaded anew says that it is silent, until it is touched', async () => {
  useBrowser({ contexts: true, voices: true });
  userActivation.hasBeenActive = false;
  const sound = new WebLiveSound();
  let isBlocked = false;
  sound.onBlockedChange((now) => {
    isBlocked = now;
  });
  sound.play(port);
  await vi.waitFor(() => expect(isBlocked).toBe(true), 3000);
  userActivation.hasBeenActive = true;
  touch();
  // The button that was touched still is what the user saw.
  await Promise.resolve();
  expect(isBlocked).toBe(true);
  await vi.waitFor(() => expect(isBlocked).toBe(false));
});
