import type { SpeechPlayer, VoicePlayer } from '../live_sound';
import { AudioOutput } from './audio_output';
import { onSoundAllowed, setVoicePlaying } from './audio_session';
import worklet from './speaker_worklet.ts?worker&url';
import { SPEECH_CONTEXT_OPTIONS } from './speech_context';

/**
 * Delay before reporting that the sound is blocked. Sound that the browser allows has started by then,
 * even on a busy phone.
 */
const BLOCKED_DELAY_MS = 1000;

/** `setSinkId` is missing in some browsers, and in some versions of TypeScript's types. */
type WithSinkId<Source> = Source & { setSinkId(deviceId: string): Promise<void> };

/** Plays the voices of other members, which arrive as samples or over their own connections. */
export class Loudspeaker {
  private readonly speechOutput = new AudioOutput(SPEECH_CONTEXT_OPTIONS, () =>
    this.updateBlocked(),
  );
  private readonly voices = new Set<HTMLAudioElement>();
  private workletLoading: Promise<void> | null = null;
  /** The id of the output that the user has chosen; "" for the device's default. */
  private deviceId = '';
  private blockedTimer: ReturnType<typeof setTimeout> | null = null;

  constructor(private readonly reportBlocked: (isBlocked: boolean) => void) {
    onSoundAllowed(() => {
      for (const voice of this.voices) if (voice.paused) startVoice(voice);
    });
  }

  /**
   * Whether the browser can switch all sound to another output. Switching only some of the voices would
   * separate them.
   */
  get canRoute(): boolean {
    return 'setSinkId' in AudioContext.prototype && 'setSinkId' in HTMLAudioElement.prototype;
  }

  play(port: MessagePort): SpeechPlayer {
    const { speechOutput } = this;
    let isPlaying = false;
    let node: AudioWorkletNode | null = null;
    const connect = async () => {
      await this.loadWorklet();
      // Don't create the node until somebody speaks: a suspended audio context would never release an
      // unused node.
      if (node || !isPlaying) return;
      node = new AudioWorkletNode(speechOutput.context, 'speaker', { numberOfInputs: 0 });
      node.port.postMessage(port, [port]);
      node.connect(speechOutput.context.destination);
    };
    const tryToConnect = () => connect().catch((error) => console.warn('[Voice]', error));
    const setPlaying = (playing: boolean) => {
      isPlaying = playing;
      if (playing) {
        void speechOutput.resumeFor(player);
        void tryToConnect();
      } else speechOutput.release(player);
      setVoicePlaying(speechOutput.isNeeded);
      this.updateBlocked();
    };
    const player: SpeechPlayer = {
      setPlaying,
      close: () => {
        setPlaying(false);
        node?.port.postMessage(null);
        node?.disconnect();
      },
    };
    void tryToConnect();
    this.updateBlocked();
    return player;
  }

  playVoice(track: MediaStreamTrack, muted: boolean): VoicePlayer {
    const voice = new Audio();
    voice.srcObject = new MediaStream([track]);
    voice.muted = muted;
    voice.onplaying = () => this.updateBlocked();
    voice.onpause = () => this.updateBlocked();
    this.voices.add(voice);
    if (this.deviceId) void setSink(voice, this.deviceId);
    startVoice(voice);
    this.updateBlocked();
    return {
      setMuted: (isMuted) => {
        voice.muted = isMuted;
        this.updateBlocked();
      },
      close: () => {
        this.voices.delete(voice);
        voice.pause();
        voice.srcObject = null;
        this.updateBlocked();
      },
    };
  }

  /**
   * Switches all sound to this output. Rejects if the output isn't available. If the output is
   * disconnected later, the sound stops and `onLost` is called.
   */
  async routeTo(deviceId: string, onLost = () => {}): Promise<void> {
    const { context } = this.speechOutput;
    await Promise.all([context, ...this.voices].map((source) => setSink(source, deviceId)));
    this.deviceId = deviceId;
    context.addEventListener('error', onLost, { once: true });
  }

  /** Reports whether the sound is blocked until the user touches the screen. */
  private updateBlocked(): void {
    if (!this.isBlocked) this.reportBlocked(false);
    else
      this.blockedTimer ??= setTimeout(() => {
        this.blockedTimer = null;
        this.reportBlocked(this.isBlocked);
      }, BLOCKED_DELAY_MS);
  }

  private get isBlocked(): boolean {
    return (
      this.speechOutput.isBlocked || [...this.voices].some(({ paused, muted }) => paused && !muted)
    );
  }

  private loadWorklet(): Promise<void> {
    this.workletLoading ??= this.speechOutput.context.audioWorklet
      .addModule(worklet)
      .catch((error) => {
        this.workletLoading = null;
        throw error;
      });
    return this.workletLoading;
  }
}

function startVoice(voice: HTMLAudioElement): void {
  // If the browser doesn't allow the voice to play yet, it stays paused until the next touch.
  voice.play().catch(() => {});
}

function setSink(source: AudioContext | HTMLAudioElement, deviceId: string): Promise<void> {
  return (source as WithSinkId<typeof source>).setSinkId(deviceId);
}
