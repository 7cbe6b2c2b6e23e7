import type { OutputRoute, Speaker } from '../live_sound';
import worklet from './speaker_worklet.ts?worker&url';
import { SPEECH } from './speech_context';

/** How browsers name the outputs of a phone. */
const OUTPUTS: Readonly<Record<OutputRoute, RegExp>> = {
  speaker: /speaker/i,
  receiver: /earpiece|receiver/i,
  bluetooth: /bluetooth/i,
};

/** Not every browser has it, and TypeScript doesn't know it yet. */
interface Routable {
  setSinkId(deviceId: string): Promise<void>;
}

/** The output for speech. It is awake only while somebody speaks: an open one costs battery. */
export class Loudspeaker {
  private readonly context = new AudioContext(SPEECH);
  private loaded: Promise<void> | null = null;
  private isAwake = false;

  constructor() {
    this.setAwake(false);
    // Browsers keep a page silent until it is touched, and some after a phone call.
    window.addEventListener('click', () => this.setAwake(this.isAwake), { capture: true });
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

  async routeTo(route: OutputRoute): Promise<boolean> {
    try {
      const devices = await navigator.mediaDevices.enumerateDevices();
      const output = devices.find(
        ({ kind, label }) => kind === 'audiooutput' && OUTPUTS[route].test(label),
      );
      if (!output) return false;
      await (this.context as AudioContext & Routable).setSinkId(output.deviceId);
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
