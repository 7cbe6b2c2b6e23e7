import { AudioOutput } from './audio_output';
import { withTimeout } from './with_timeout';

const LONGEST_WAKING_MS = 1_000;

/** The app's short sounds. Browsers play none before the user has touched the page. */
export class Sounds {
  private readonly output = new AudioOutput();
  private readonly loaded = new Map<string, Promise<AudioBuffer>>();

  async play(asset: string, volume: number): Promise<void> {
    const { context } = this.output;
    const source = new AudioBufferSourceNode(context, { buffer: await this.load(asset) });
    source.onended = () => this.output.rest(source);
    try {
      await withTimeout(LONGEST_WAKING_MS, this.output.wake(source));
    } catch (error) {
      this.output.rest(source);
      throw error;
    }
    source.connect(new GainNode(context, { gain: volume })).connect(context.destination);
    source.start();
  }

  private load(asset: string): Promise<AudioBuffer> {
    let sound = this.loaded.get(asset);
    if (!sound) {
      sound = fetchSound(this.output.context, asset);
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
