import type { OutputRoute, PlayedVoice, Speaker } from '../live_sound';
import worklet from './speaker_worklet.ts?worker&url';
import { SPEECH } from './speech_context';

/** How browsers name the outputs of a phone. */
const OUTPUTS: Readonly<Record<OutputRoute, RegExp>> = {
  speaker: /speaker/i,
  receiver: /earpiece|receiver/i,
  bluetooth: /bluetooth/i,
};

/** Not every browser has it, and TypeScript doesn't know it everywhere yet. */
type Routed<Sounding> = Sounding & { setSinkId(deviceId: string): Promise<void> };

/** The output for speech. It is awake only while somebody speaks: an open one costs battery. */
export class Loudspeaker {
  private readonly context = new AudioContext(SPEECH);
  private loaded: Promise<void> | null = null;
  private readonly voices = new Set<HTMLAudioElement>();
  /** Where the user sends the sound, "" for the device's own choice. */
  private deviceId = '';
  private isAwake = false;

  constructor() {
    this.setAwake(false);
    // Browsers keep a page silent until it is touched, and some after a phone call.
    const wake = () => {
      this.setAwake(this.isAwake);
      for (const voice of this.voices) if (voice.paused) void voice.play().catch(() => {});
    };
    window.addEventListener('click', wake, { capture: true });
  }

  play(port: MessagePort): Speaker {
    const { context } = this;
    let node: AudioWorkletNode | null = null;
    let isClosed = false;
    const connect = async () => {
      await this.load();
      if (node || isClosed) return;
      node = new AudioWorkletNode(context, 'speaker', { numberOfInputs: 0 });
      node.port.postMessage(port, [port]);
      node.connect(context.destination);
    };
    const tryToConnect = () => connect().catch((error) => console.warn('[Voice]', error));
    void tryToConnect();
    return {
      setAwake: (awake) => {
        if (awake && !node) void tryToConnect();
        this.setAwake(awake);
      },
      close: () => {
        isClosed = true;
        node?.port.postMessage(null);
        node?.disconnect();
        this.setAwake(false);
      },
    };
  }

  playVoice(track: MediaStreamTrack, muted: boolean): PlayedVoice {
    const voice = new Audio();
    voice.srcObject = new MediaStream([track]);
    voice.muted = muted;
    this.voices.add(voice);
    if (this.deviceId) void (voice as Routed<HTMLAudioElement>).setSinkId(this.deviceId);
    void voice.play().catch(() => {});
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

  async routeTo(route: OutputRoute): Promise<boolean> {
    try {
      const devices = await navigator.mediaDevices.enumerateDevices();
      const output = devices.find(
        ({ kind, label }) => kind === 'audiooutput' && OUTPUTS[route].test(label),
      );
      // Some browsers can do it with one of the two kinds only, and the voices belong together.
      const canRoute = 'setSinkId' in this.context && 'setSinkId' in new Audio();
      if (!output || !canRoute) return false;
      await Promise.all(
        [this.context, ...this.voices].map((sounding) =>
          (sounding as Routed<typeof sounding>).setSinkId(output.deviceId),
        ),
      );
      this.deviceId = output.deviceId;
      return true;
    } catch {
      return false;
    }
  }

  private setAwake(awake: boolean): void {
    this.isAwake = awake;
    void (awake ? this.context.resume() : this.context.suspend());
  }

  private load(): Promise<void> {
    this.loaded ??= this.context.audioWorklet.addModule(worklet).catch((error) => {
      this.loaded = null;
      throw error;
    });
    return this.loaded;
  }
}
