/*
 * Fetches, decodes and plays short sounds through one shared output. A decoded asset is kept for
 * later plays, while each play gets its own source node, which is released when it ends or when
 * the output can't resume in time.
 */
import { AudioOutput } from './audio_output';
import { withTimeout } from './with_timeout';

const RESUME_TIMEOUT_MS = 1_000;

/** Plays the app's short sounds. Browsers don't play any until the user has touched the page. */
export class Sounds {
  private readonly output = new AudioOutput();
  private readonly buffers = new Map<string, Promise<AudioBuffer>>();

  async play(asset: string, volume: number): Promise<void> {
    const { context } = this.output;
    // Loading comes first: if it fails, there is no source yet that would have to be released.
    const source = new AudioBufferSourceNode(context, { buffer: await this.load(asset) });
    source.onended = () => this.output.release(source);
    try {
      await withTimeout(RESUME_TIMEOUT_MS, this.output.resumeFor(source));
    } catch (error) {
      // This source never starts, so `onended` won't release it.
      this.output.release(source);
      throw error;
    }
    source.connect(new GainNode(context, { gain: volume })).connect(context.destination);
    source.start();
  }

  private load(asset: string): Promise<AudioBuffer> {
    let buffer = this.buffers.get(asset);
    if (!buffer) {
      buffer = fetchSound(this.output.context, asset);
      // Holding the promise instead of the finished buffer lets overlapping plays share one
      // download.
      this.buffers.set(asset, buffer);
      // A failed load is forgotten, so that the next play tries again. The caller still gets the
      // rejection, through `buffer` itself.
      buffer.catch(() => this.buffers.delete(asset));
    }
    return buffer;
  }
}

async function fetchSound(context: AudioContext, asset: string): Promise<AudioBuffer> {
  const reply = await fetch(`/assets/${asset}`);
  if (!reply.ok) throw new Error(`Failed to load the sound ${asset}`);
  return context.decodeAudioData(await reply.arrayBuffer());
}
