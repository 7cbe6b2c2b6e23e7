import { within } from './within';

const LONGEST_WAKING_MS = 1_000;

/** The app's short sounds. Browsers play none before the user has touched the page. */
export class Sounds {
  private context: AudioContext | null = null;
  private readonly loaded = new Map<string, Promise<AudioBuffer>>();
  private playing = 0;

  constructor() {
    const unlock = () => {
      if (this.context) return;
      const context = new AudioContext();
      this.context = context;
      context.resume().then(() => this.restWhenIdle(context));
    };
    window.addEventListener('click', unlock, { capture: true, once: true });
    window.addEventListener('keydown', unlock, { capture: true, once: true });
  }

  async play(asset: string, volume: number): Promise<void> {
    const { context } = this;
    if (!context) throw new Error('No sound before the first touch');
    const buffer = await this.load(context, asset);
    this.playing++;
    try {
      await within(LONGEST_WAKING_MS, context.resume());
    } catch (error) {
      this.playing--;
      this.restWhenIdle(context);
      throw error;
    }
    const gain = new GainNode(context, { gain: volume });
    const source = new AudioBufferSourceNode(context, { buffer });
    source.connect(gain).connect(context.destination);
    source.onended = () => {
      this.playing--;
      this.restWhenIdle(context);
    };
    source.start();
  }

  /** An idle context would keep the phone's audio awake. */
  private restWhenIdle(context: AudioContext): void {
    if (this.playing === 0) void context.suspend();
  }

  private load(context: AudioContext, asset: string): Promise<AudioBuffer> {
    let sound = this.loaded.get(asset);
    if (!sound) {
      sound = fetchSound(context, asset);
      this.loaded.set(asset, sound);
      sound.catch(() => this.loaded.delete(asset));
    }
    return sound;
  }
}

async function fetchSound(context: AudioContext, asset: string): Promise<AudioBuffer> {
  const reply = await fetch(`/assets/${asset}`);
  if (!reply.ok) throw new Error(`No sound ${asset}`);
  return context.decodeAudioData(await reply.arrayBuffer());
}
