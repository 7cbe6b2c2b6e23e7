import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebLiveMedia } from './live_media';
import { WebLiveSound } from './live_sound';

/** What the browser has opened for sound, and where each sends it. */
let outputs: (EventTarget & { sink: string; state?: string; suspend?(): void })[];
/** Only then may anything new sound. */
let isTouching: boolean;
let isRecording: boolean;
/** A phone call has the sound. */
let isInCall: boolean;
let page: EventTarget;
let audioSession: { type: string };
let blocked: boolean[];

/** A phone's browser. Some send only a part of the sound to another output. */
function stubBrowser(routed = { contexts: true, voices: true }): void {
  outputs = [];
  isTouching = false;
  isRecording = false;
  isInCall = false;
  page = new EventTarget();
  audioSession = { type: 'auto' };
  class Sounding extends EventTarget {
    sink = '';
    protected isAllowed = false;
    constructor() {
      super();
      outputs.push(this);
    }
    protected ask() {
      this.isAllowed ||= isTouching || isRecording;
      return this.isAllowed;
    }
  }
  class Context extends Sounding {
    state = 'suspended';
    onstatechange = () => {};
    audioWorklet = { addModule: async () => {} };
    createMediaStreamSource() {
      void this.resume();
      return { context: this, connect: () => node };
    }
    resume() {
      return this.ask() && !isInCall ? this.change('running') : new Promise(() => {});
    }
    suspend() {
      return this.change('suspended');
    }
    async close() {}
    private async change(state: string) {
      await Promise.resolve();
      if (this.state === state) return;
      this.state = state;
      this.onstatechange();
    }
  }
  class Voice extends Sounding {
    paused = true;
    muted = false;
    onplaying = () => {};
    async play() {
      if (!this.ask()) throw new DOMException('', 'NotAllowedError');
      this.paused = false;
      setTimeout(() => this.onplaying());
    }
    pause() {
      this.paused = true;
    }
  }
  const setSinkId = async function (this: Sounding, id: string) {
    this.sink = id;
  };
  if (routed.contexts) Object.assign(Context.prototype, { setSinkId });
  if (routed.voices) Object.assign(Voice.prototype, { setSinkId });
  const phone = { kind: 'audiooutput', label: 'Speakerphone', deviceId: 'phone' };
  const microphone = { readyState: 'live', stop: () => {} };
  microphone.stop = () => {
    microphone.readyState = 'ended';
    isRecording = false;
  };
  const mediaDevices = {
    enumerateDevices: async () => [phone],
    getUserMedia: async () => {
      if (audioSession.type !== 'play-and-record') throw new Error('The page only plays');
      isRecording = true;
      microphone.readyState = 'live';
      return { getAudioTracks: () => [microphone], getTracks: () => [microphone] };
    },
  };
  const node = { port: { postMessage() {} }, connect() {}, disconnect() {} };
  vi.stubGlobal('window', page);
  vi.stubGlobal('navigator', { mediaDevices, audioSession });
  vi.stubGlobal('MediaStream', class {});
  vi.stubGlobal('AudioWorkletNode', function AudioWorkletNode() {
    return node;
  });
  vi.stubGlobal('AudioContext', Context);
  vi.stubGlobal('HTMLAudioElement', Voice);
  vi.stubGlobal('Audio', Voice);
}

function openSound(): WebLiveSound {
  const sound = new WebLiveSound();
  blocked = [];
  sound.onBlockedChange((now) => blocked.push(now));
  return sound;
}

async function touch(): Promise<void> {
  isTouching = true;
  page.dispatchEvent(new Event('click'));
  isTouching = false;
  await vi.advanceTimersByTimeAsync(2000);
}

const track = {} as MediaStreamTrack;
const { port1: port } = new MessageChannel();

beforeEach(() => {
  vi.useFakeTimers();
  stubBrowser();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('all voices follow the chosen output, those that come later too', async () => {
  const sound = openSound();
  sound.playVoice(track, false);
  expect(await sound.outputs()).toEqual(['speaker']);
  expect([await sound.routeTo('receiver'), sound.output]).toEqual([false, null]);
  expect([await sound.routeTo('speaker'), sound.output]).toEqual([true, 'speaker']);
  sound.playVoice(track, false);
  sound.play(port);
  expect(outputs.map(({ sink }) => sink)).toEqual(['phone', 'phone', 'phone']);
  for (const each of outputs) each.dispatchEvent(new Event('error'));
  expect(outputs.map(({ sink }) => sink)).toEqual(['', '', '']);
  expect(sound.output).toBe(null);
});

test.each([
  { contexts: true, voices: false },
  { contexts: false, voices: true },
])('a browser that routes only some of the sound offers no output: %j', async (routed) => {
  stubBrowser(routed);
  const sound = openSound();
  expect(await sound.outputs()).toEqual([]);
  expect(await sound.routeTo('speaker')).toBe(false);
});

test('what one touch has opened sounds in every later visit, and sleeps between them', async () => {
  const sound = openSound();
  await touch();
  for (let visit = 0; visit < 50; visit++) {
    const speaker = sound.play(port);
    speaker.setAwake(true);
    await vi.advanceTimersByTimeAsync(2000);
    expect(outputs).toMatchObject([{ state: 'running' }]);
    speaker.close();
    await vi.advanceTimersByTimeAsync(2000);
    expect(outputs).toMatchObject([{ state: 'suspended' }]);
  }
  expect(blocked).not.toContain(true);
});

test('a page that was loaded anew says that it is silent, until it is touched', async () => {
  const sound = openSound();
  sound.play(port);
  await vi.advanceTimersByTimeAsync(2000);
  expect(blocked).toEqual([true]);
  await touch();
  expect(blocked.at(-1)).toBe(false);
});

test('a voice that the browser stops is told of, and comes back with the next touch', async () => {
  const sound = openSound();
  await touch();
  sound.playVoice(track, false);
  await vi.advanceTimersByTimeAsync(2000);
  expect(blocked.at(-1)).toBe(true);
  await touch();
  expect(blocked.at(-1)).toBe(false);
});

test('a user is told of speech that begins during a phone call, for as long as it lasts', async () => {
  const sound = openSound();
  await touch();
  const speaker = sound.play(port);
  isInCall = true;
  speaker.setAwake(true);
  await vi.advanceTimersByTimeAsync(2000);
  expect(blocked.at(-1)).toBe(true);
  speaker.setAwake(false);
  expect(blocked.at(-1)).toBe(false);
});

test('the microphone records again after a phone call', async () => {
  const recording = await openSound().record({}, port, () => {});
  const context = outputs.at(-1)!;
  context.suspend!();
  await vi.advanceTimersByTimeAsync(0);
  expect(context.state).toBe('running');
  recording.close();
});

test('nobody is asked to touch a page that is heard since it records', async () => {
  const sound = openSound();
  sound.play(port);
  sound.playVoice(track, false);
  const { getAudioTracks } = await new WebLiveMedia().open({ audio: true });
  await vi.advanceTimersByTimeAsync(2000);
  expect(blocked).not.toContain(true);
  getAudioTracks()[0]!.stop();
});

test('voices are heard in spite of a silent switch, and leave the microphone free', async () => {
  const sound = openSound();
  await touch();
  const speaker = sound.play(port);
  expect(audioSession.type).toBe('auto');
  speaker.setAwake(true);
  expect(audioSession.type).toBe('playback');
  const recording = await sound.record({}, null, () => {});
  speaker.setAwake(true);
  expect(audioSession.type).toBe('play-and-record');
  recording.close();
  expect(audioSession.type).toBe('playback');
  speaker.setAwake(false);
  expect(audioSession.type).toBe('auto');
});
