import type { LiveSound, OutputRoute, PlayedVoice, Recording, Speaker } from '../live_sound';

/** The test speaks into the microphone and hears what the loudspeaker plays. */
export class FakeLiveSound implements LiveSound {
  /** While set, the microphone can't be opened. */
  microphoneFailure: Error | null = null;
  /** The microphone takes until then to open. */
  opening: Promise<void> | null = null;
  isRecording = false;
  isAwake = false;
  output: OutputRoute | null = null;
  /** The outputs that the device has, and whether its sound gets there only with the microphone. */
  readonly routes = new Map<OutputRoute, 'atOnce' | 'withMicrophone'>();
  private nextOutput: OutputRoute | null = null;
  /** All that was played, `null` where the rest was forgotten. */
  readonly heard: (Int16Array | null)[] = [];
  /** Those that come over connections of their own, and aren't muted. */
  readonly voices = new Set<MediaStreamTrack>();
  private microphone: MessagePort | null = null;
  private onLost = () => {};

  async record(_wish: object, port: MessagePort | null, onLost: () => void): Promise<Recording> {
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

  /** One frame of this sample; nobody hears it while the microphone is closed. */
  speak(sample: number): void {
    if (this.isRecording) this.microphone?.postMessage(new Int16Array(480).fill(sample));
  }

  /** The device takes the microphone away. */
  loseMicrophone(): void {
    this.onLost();
  }

  play(port: MessagePort): Speaker {
    port.onmessage = ({ data }) => this.heard.push(data);
    return {
      setAwake: (awake) => {
        this.isAwake = awake;
      },
      close: () => port.close(),
    };
  }

  playVoice(track: MediaStreamTrack, muted: boolean): PlayedVoice {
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
    if (this.routes.get(route) === 'atOnce') this.output = route;
    else if (this.routes.has(route)) this.nextOutput = route;
    return this.routes.has(route);
  }
}
