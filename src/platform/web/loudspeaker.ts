import type { PlayedVoice, Speaker } from '../live_sound';
import { AudioOutput } from './audio_output';
import { onSoundAllowed, setVoiceHeard } from './sound_rules';
import worklet from './speaker_worklet.ts?worker&url';
import { SPEECH } from './speech_context';

/** Whatever may sound does so by then, also on a busy phone. */
const LONGEST_DOUBT_MS = 1000;

/** Not every browser has it, and TypeScript doesn't know it everywhere yet. */
type Routed<Sounding> = Sounding & { setSinkId(deviceId: string): Promise<void> };

/** The output for the voices of the others, whether they come as samples or over connections of their own. */
export class Loudspeaker {
  private readonly speech = new AudioOutput(SPEECH, () => this.look());
  private readonly voices = new Set<HTMLAudioElement>();
  private loaded: Promise<void> | null = null;
  /** Where the user sends the sound, "" for the device's own choice. */
  private deviceId = '';
  private doubt: ReturnType<typeof setTimeout> | null = null;

  constructor(private readonly tellBlocked: (isBlocked: boolean) => void) {
    onSoundAllowed(() => {
      for (const voice of this.voices) if (voice.paused) start(voice);
    });
  }

  /** Whether the sound can be sent to a chosen device: all of it, since the voices belong together. */
  get canRoute(): boolean {
    return 'setSinkId' in AudioContext.prototype && 'setSinkId' in HTMLAudioElement.prototype;
  }

  play(port: MessagePort): Speaker {
    const { speech } = this;
    let isAwake = false;
    let node: AudioWorkletNode | null = null;
    const connect = async () => {
      await this.load();
      // Sound at rest would keep for good whatever nobody has spoken through.
      if (node || !isAwake) return;
      node = new AudioWorkletNode(speech.context, 'speaker', { numberOfInputs: 0 });
      node.port.postMessage(port, [port]);
      node.connect(speech.context.destination);
    };
    const tryToConnect = () => connect().catch((error) => console.warn('[Voice]', error));
    const setAwake = (awake: boolean) => {
      isAwake = awake;
      if (awake) {
        void speech.wake(speaker);
        void tryToConnect();
      } else speech.rest(speaker);
      setVoiceHeard(speech.isNeeded);
      this.look();
    };
    const speaker: Speaker = {
      setAwake,
      close: () => {
        setAwake(false);
        node?.port.postMessage(null);
        node?.disconnect();
      },
    };
    void tryToConnect();
    this.look();
    return speaker;
  }

  playVoice(track: MediaStreamTrack, muted: boolean): PlayedVoice {
    const voice = new Audio();
    voice.srcObject = new MediaStream([track]);
    voice.muted = muted;
    voice.onplaying = () => this.look();
    voice.onpause = () => this.look();
    this.voices.add(voice);
    if (this.deviceId) void send(voice, this.deviceId);
    start(voice);
    this.look();
    return {
      setMuted: (isMuted) => {
        voice.muted = isMuted;
        this.look();
      },
      close: () => {
        this.voices.delete(voice);
        voice.pause();
        voice.srcObject = null;
        this.look();
      },
    };
  }

  /** Rejects when the device can't be had. One that is switched off later takes the sound with it. */
  async routeTo(deviceId: string, onLost = () => {}): Promise<void> {
    const { context } = this.speech;
    await Promise.all([context, ...this.voices].map((each) => send(each, deviceId)));
    this.deviceId = deviceId;
    context.addEventListener('error', onLost, { once: true });
  }

  /** Tells whether the user hears all that they should, or has to touch the screen first. */
  private look(): void {
    if (!this.isBlocked) this.tellBlocked(false);
    else
      this.doubt ??= setTimeout(() => {
        this.doubt = null;
        this.tellBlocked(this.isBlocked);
      }, LONGEST_DOUBT_MS);
  }

  private get isBlocked(): boolean {
    return this.speech.isBlocked || [...this.voices].some(({ paused, muted }) => paused && !muted);
  }

  private load(): Promise<void> {
    this.loaded ??= this.speech.context.audioWorklet.addModule(worklet).catch((error) => {
      this.loaded = null;
      throw error;
    });
    return this.loaded;
  }
}

function start(voice: HTMLAudioElement): void {
  // One that may not sound yet stays paused.
  voice.play().catch(() => {});
}

function send(sounding: AudioContext | HTMLAudioElement, deviceId: string): Promise<void> {
  return (sounding as Routed<typeof sounding>).setSinkId(deviceId);
}
