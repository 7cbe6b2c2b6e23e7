import type { PlayedVoice, Speaker } from '../live_sound';
import worklet from './speaker_worklet.ts?worker&url';
import { SPEECH } from './speech_context';
import { within } from './within';

const LONGEST_WAKING_MS = 1000;

/** Not every browser has it, and TypeScript doesn't know it everywhere yet. */
type Routed<Sounding> = Sounding & { setSinkId(deviceId: string): Promise<void> };

interface Output {
  readonly context: AudioContext;
  loaded: Promise<void> | null;
}

/**
 * The output for speech. It is awake only while somebody speaks, and gone when nobody can: an open
 * one costs battery.
 */
export class Loudspeaker {
  private output: Output | null = null;
  private readonly speakers = new Set<Speaker>();
  private readonly awake = new Set<Speaker>();
  private readonly voices = new Set<HTMLAudioElement>();
  /** Where the user sends the sound, "" for the device's own choice. */
  private deviceId = '';
  private isWoken = false;

  constructor(private readonly tellBlocked: (isBlocked: boolean) => void) {
    window.addEventListener('click', () => this.wake(), { capture: true });
  }

  /** Browsers keep a page silent until it is touched, and some after a phone call: now it may sound. */
  wake(): void {
    this.isWoken = true;
    this.wakeOrRest();
    for (const voice of this.voices) if (voice.paused) this.start(voice);
    // Whatever the touch was meant for has been shown with the page still silent.
    setTimeout(() => this.tellBlocked(false));
  }

  /** Whether the sound can be sent to a chosen device: all of it, since the voices belong together. */
  get canRoute(): boolean {
    return 'setSinkId' in AudioContext.prototype && 'setSinkId' in HTMLAudioElement.prototype;
  }

  play(port: MessagePort): Speaker {
    this.output ??= this.open();
    const { output } = this;
    let node: AudioWorkletNode | null = null;
    const connect = async () => {
      await load(output);
      if (node || !this.speakers.has(speaker)) return;
      node = new AudioWorkletNode(output.context, 'speaker', { numberOfInputs: 0 });
      node.port.postMessage(port, [port]);
      node.connect(output.context.destination);
    };
    const tryToConnect = () =>
      connect().catch((error) => {
        // Closing the output breaks off what it was loading.
        if (this.speakers.has(speaker)) console.warn('[Voice]', error);
      });
    const speaker: Speaker = {
      setAwake: (awake) => {
        if (awake && !node) void tryToConnect();
        if (awake) this.awake.add(speaker);
        else this.awake.delete(speaker);
        this.wakeOrRest();
      },
      close: () => {
        node?.port.postMessage(null);
        node?.disconnect();
        this.forget(speaker);
      },
    };
    this.speakers.add(speaker);
    void tryToConnect();
    return speaker;
  }

  playVoice(track: MediaStreamTrack, muted: boolean): PlayedVoice {
    const voice = new Audio();
    voice.srcObject = new MediaStream([track]);
    voice.muted = muted;
    this.voices.add(voice);
    if (this.deviceId) void send(voice, this.deviceId);
    this.start(voice);
    return {
      setMuted: (isMuted) => {
        voice.muted = isMuted;
      },
      close: () => {
        this.voices.delete(voice);
        voice.pause();
        voice.srcObject = null;
      },
    };
  }

  /** Rejects when the device can't be had. */
  async routeTo(deviceId: string): Promise<void> {
    const sounding = [...(this.output ? [this.output.context] : []), ...this.voices];
    await Promise.all(sounding.map((each) => send(each, deviceId)));
    this.deviceId = deviceId;
  }

  private start(voice: HTMLAudioElement): void {
    voice.play().catch(({ name }) => {
      if (name === 'NotAllowedError') this.tellBlocked(true);
    });
  }

  private open(): Output {
    void isBlocked().then((blocked) => {
      if (!this.isWoken) this.tellBlocked(blocked);
    });
    const context = new AudioContext(SPEECH);
    void context.suspend();
    if (this.deviceId) void send(context, this.deviceId);
    return { context, loaded: null };
  }

  /** A context at rest would keep what was disconnected from it. */
  private forget(speaker: Speaker): void {
    this.speakers.delete(speaker);
    this.awake.delete(speaker);
    this.wakeOrRest();
    if (this.speakers.size > 0) return;
    void this.output?.context.close();
    this.output = null;
  }

  private wakeOrRest(): void {
    const context = this.output?.context;
    void (this.awake.size > 0 ? context?.resume() : context?.suspend());
  }
}

/** Whether the browser waits for a touch. Who has come into the room by one need not be asked. */
async function isBlocked(): Promise<boolean> {
  if (navigator.userActivation?.hasBeenActive) return false;
  const context = new AudioContext();
  try {
    await within(LONGEST_WAKING_MS, context.resume());
    return false;
  } catch {
    return true;
  } finally {
    void context.close();
  }
}

function load(output: Output): Promise<void> {
  output.loaded ??= output.context.audioWorklet.addModule(worklet).catch((error) => {
    output.loaded = null;
    throw error;
  });
  return output.loaded;
}

function send(sounding: AudioContext | HTMLAudioElement, deviceId: string): Promise<void> {
  return (sounding as Routed<typeof sounding>).setSinkId(deviceId);
}
