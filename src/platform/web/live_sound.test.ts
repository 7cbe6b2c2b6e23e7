/*
 * Runs `WebLiveSound` against a simulated phone browser that refuses sound until a touch or a
 * recording allows it. `stubBrowser` replaces the globals and must run before `openSound`, because
 * the sound objects are created from them. Each simulated context or voice adds itself to
 * `outputs`, and `openSound` collects the reports of blocked sound in `blocked`, so tests compare
 * both with what the user would hear. Timers are fake: nothing that waits for one happens until a
 * test advances the time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebLiveMedia } from './live_media';
import { WebLiveSound } from './live_sound';

/** All audio contexts and elements that the page has created, with their output device. */
let outputs: (EventTarget & { sink: string; state?: string; suspend?(): void })[];
/** The simulated browser allows new sounds only during a touch or a recording. */
let isTouching: boolean;
let isRecording: boolean;
/** Whether a phone call is using the sound. */
let isInCall: boolean;
let page: EventTarget;
let audioSession: { type: string };
/**
 * Every report since the last `openSound`, oldest first, so `blocked.at(-1)` is the current state.
 */
let blocked: boolean[];

/**
 * Simulates a browser on a phone. With `routed`, only some of the sound can be sent to another output,
 * as in some browsers.
 */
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
      // Permission sticks to the object that asked for it, not to the page: an object that was
      // allowed once may play again without a touch, but a new one has to ask for itself.
      this.isAllowed ||= isTouching || isRecording;
      return this.isAllowed;
    }
  }
  class Context extends Sounding {
    state = 'suspended';
    onstatechange = () => {};
    audioWorklet = { addModule: async () => {} };
    createMediaStreamSource() {
      // Attaching a microphone starts the context without an explicit `resume` by the caller.
      void this.resume();
      return { context: this, connect: () => node };
    }
    resume() {
      // A blocked `resume` stays pending instead of rejecting, so the tested code can't learn of
      // the block from an error. `ask` comes first, so a touch during a phone call still counts as
      // permission for later.
      return this.ask() && !isInCall ? this.change('running') : new Promise(() => {});
    }
    suspend() {
      return this.change('suspended');
    }
    async close() {}
    private async change(state: string) {
      // The state changes only after the caller has continued, as in a browser. Code that reads
      // `state` right after `resume` or `suspend` still sees the old value.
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
      // Unlike a context, a blocked voice rejects at once.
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
  // The method is missing altogether where routing isn't supported, so that checks for its
  // existence fail as they would in such a browser.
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
      // The session type must be set before the microphone is requested, otherwise recording fails
      // here.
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
  // An arrow function couldn't be called with `new`. As this one returns an object, `new
  // AudioWorkletNode()` yields the shared `node`.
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
  // Handlers run synchronously during the dispatch. A handler that first awaits something asks too
  // late, when `isTouching` is false again.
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

test('all voices use the selected output, including voices that start later', async () => {
  const sound = openSound();
  sound.playVoice(track, false);
  expect(await sound.outputs()).toEqual(['speaker']);
  expect([await sound.routeTo('receiver'), sound.output]).toEqual([false, null]);
  expect([await sound.routeTo('speaker'), sound.output]).toEqual([true, 'speaker']);
  sound.playVoice(track, false);
  sound.play(port);
  expect(outputs.map(({ sink }) => sink)).toEqual(['phone', 'phone', 'phone']);
  // An error on an output means that its device is lost: everything returns to the default output
  // and the user's choice is forgotten.
  for (const each of outputs) each.dispatchEvent(new Event('error'));
  expect(outputs.map(({ sink }) => sink)).toEqual(['', '', '']);
  expect(sound.output).toBe(null);
});

test.each([
  { contexts: true, voices: false },
  { contexts: false, voices: true },
])(
  "doesn't let the user choose an output if the browser can switch only part of the sound: %j",
  async (routed) => {
    // Replaces the browser that `beforeEach` has set up, and therefore comes before `openSound`.
    stubBrowser(routed);
    const sound = openSound();
    expect(await sound.outputs()).toEqual([]);
    expect(await sound.routeTo('speaker')).toBe(false);
  },
);

test('one touch unlocks the sound for all later room visits, and the sound is suspended between visits', async () => {
  const sound = openSound();
  await touch();
  for (let visit = 0; visit < 50; visit++) {
    const player = sound.play(port);
    player.setPlaying(true);
    await vi.advanceTimersByTimeAsync(2000);
    // The pattern has one element, and the array's length must match, so this also proves that all
    // 50 visits share a single context. A new context for each visit would need a new touch.
    expect(outputs).toMatchObject([{ state: 'running' }]);
    player.close();
    await vi.advanceTimersByTimeAsync(2000);
    expect(outputs).toMatchObject([{ state: 'suspended' }]);
  }
  expect(blocked).not.toContain(true);
});

test('after a reload, reports that the sound is blocked until the page is touched', async () => {
  const sound = openSound();
  sound.play(port);
  await vi.advanceTimersByTimeAsync(2000);
  // Exactly one report is expected, not one for each failed attempt.
  expect(blocked).toEqual([true]);
  await touch();
  expect(blocked.at(-1)).toBe(false);
});

test('reports a voice that the browser blocks, and plays it after the next touch', async () => {
  const sound = openSound();
  await touch();
  sound.playVoice(track, false);
  await vi.advanceTimersByTimeAsync(2000);
  expect(blocked.at(-1)).toBe(true);
  await touch();
  expect(blocked.at(-1)).toBe(false);
});

test('reports the sound as blocked during a phone call', async () => {
  const sound = openSound();
  await touch();
  const player = sound.play(port);
  isInCall = true;
  player.setPlaying(true);
  await vi.advanceTimersByTimeAsync(2000);
  expect(blocked.at(-1)).toBe(true);
  player.setPlaying(false);
  // No time passes after `setPlaying(false)`: a player that has nothing to play withdraws the
  // report immediately.
  expect(blocked.at(-1)).toBe(false);
});

test('the microphone resumes recording after a phone call', async () => {
  const recording = await openSound().record({}, port, () => {});
  const context = outputs.at(-1)!;
  // Stands for the interruption by a call. Nothing but the state change tells the recording to
  // resume its context.
  context.suspend!();
  await vi.advanceTimersByTimeAsync(0);
  expect(context.state).toBe('running');
  recording.close();
});

test("doesn't ask for a touch while the page is recording, because sound is allowed then", async () => {
  const sound = openSound();
  sound.play(port);
  sound.playVoice(track, false);
  // Opening the microphone sets `isRecording`, which allows the sounds requested above although
  // nobody has touched the page.
  const { getAudioTracks } = await new WebLiveMedia().open({ audio: true });
  await vi.advanceTimersByTimeAsync(2000);
  expect(blocked).not.toContain(true);
  getAudioTracks()[0]!.stop();
});

test("plays voices despite the phone's silent switch, without blocking the microphone", async () => {
  const sound = openSound();
  await touch();
  const player = sound.play(port);
  expect(audioSession.type).toBe('auto');
  player.setPlaying(true);
  expect(audioSession.type).toBe('playback');
  const recording = await sound.record({}, null, () => {});
  player.setPlaying(true);
  expect(audioSession.type).toBe('play-and-record');
  // The player is still playing, so the type goes back to `playback` and not to `auto`. The whole
  // sequence is auto, playback, play-and-record, playback, auto.
  recording.close();
  expect(audioSession.type).toBe('playback');
  player.setPlaying(false);
  expect(audioSession.type).toBe('auto');
});
