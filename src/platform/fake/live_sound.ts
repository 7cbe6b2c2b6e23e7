import type { LiveSound, OutputRoute, Recording, SpeechPlayer, VoicePlayer } from '../live_sound';

/** The test feeds the microphone, and receives what the loudspeaker plays. */
export class FakeLiveSound implements LiveSound {
  /** While set, opening the microphone rejects with this error. */
  microphoneFailure: Error | null = null;
  /** If set, the microphone opens only after this promise resolves. */
  opening: Promise<void> | null = null;
  isRecording = false;
  isPlaying = false;
  output: OutputRoute | null = null;
  /**
   * The device's outputs, and when a switch to each takes effect: immediately, or when a microphone is
   * next opened.
   */
  readonly routes = new Map<OutputRoute, 'immediately' | 'withMicrophone'>();
  private nextOutput: OutputRoute | null = null;
  /** Everything that was played. `null` means that the frames still waiting were discarded. */
  readonly heard: (Int16Array | null)[] = [];
  /** The unmuted voices that arrive over their own connections. */
  readonly voices = new Set<MediaStreamTrack>();
  private microphone: MessagePort | null = null;
  private onLost = () => {};

  async record(
    _constraints: object,
    port: MessagePort | null,
    onLost: () => void,
  ): Promise<Recording> {
    await this.opening;
    if (this.microphoneFailure) throw this.microphoneFailure;
    this.isRecording = true;
    this.output = this.nextOutput ?? this.output;
    this.microphone = port;
    this.onLost = onLost;
    return {
      track: { enabled: true } as MediaStreamTrack,
      close: () => {
        this.isRecording = false;
      },
    };
  }

  /**
   * Simulates a recorded frame in which every sample has this value. Does nothing while the microphone
   * is closed.
   */
  speak(sample: number): void {
    if (this.isRecording) this.microphone?.postMessage(new Int16Array(480).fill(sample));
  }

  /** Simulates that the device takes the microphone away. */
  loseMicrophone(): void {
    this.onLost();
  }

  play(port: MessagePort): SpeechPlayer {
    port.onmessage = ({ data }) => this.heard.push(data);
    return {
      setPlaying: (playing) => {
        this.isPlaying = playing;
      },
      close: () => port.close(),
    };
  }

  playVoice(track: MediaStreamTrack, muted: boolean): VoicePlayer {
    const setMuted = (isMuted: boolean) => {
      if (isMuted) this.voices.delete(track);
      else this.voices.add(track);
    };
    setMuted(muted);
    return { setMuted, close: () => setMuted(true) };
  }

  onBlockedChange(): void {}

  async outputs(): Promise<readonly OutputRoute[]> {
    return [...this.routes.keys()];
  }

  async routeTo(route: OutputRoute): Promise<boolean> {
    if (this.routes.get(route) === 'immediately') this.output = route;
    else if (this.routes.has(route)) this.nextOutput = route;
    return this.routes.has(route);
  }
}
