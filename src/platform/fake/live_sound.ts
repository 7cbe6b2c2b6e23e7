import type { LiveSound, OutputRoute, Recording, SpeechPlayer, VoicePlayer } from '../live_sound';

/** The test speaks into the microphone, and receives what the loudspeaker plays. */
export class FakeLiveSound implements LiveSound {
  /** While set, the microphone can't be opened. */
  microphoneFailure: Error | null = null;
  /** Delays opening the microphone until this resolves. */
  opening: Promise<void> | null = null;
  isRecording = false;
  isPlaying = false;
  output: OutputRoute | null = null;
  /** The outputs of the device, and whether a change applies immediately or only with the next microphone. */
  readonly routes = new Map<OutputRoute, 'immediately' | 'withMicrophone'>();
  private nextOutput: OutputRoute | null = null;
  /** Everything that was played. `null` means that the remaining frames were discarded. */
  readonly heard: (Int16Array | null)[] = [];
  /** The voices that arrive over their own connections and aren't muted. */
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

  /** Records a frame of samples with this value, unless the microphone is closed. */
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
