import { FRAME_SAMPLES, SPEECH_RATE } from '../live_sound';

/** What is gathered before speech begins, so that a late packet leaves no gap. */
const PREFILL = 4 * FRAME_SAMPLES;
const LIMIT = 40 * FRAME_SAMPLES;
/** The queue swings by one frame around this while speech arrives steadily. */
const USUAL = PREFILL - FRAME_SAMPLES / 2;
const TOLERANCE = FRAME_SAMPLES / 2;
/** Too little to be heard as another pitch. */
const CORRECTION = 0.01;
const SMOOTHING = 2 * SPEECH_RATE;
/** Samples below this are a pause between words. */
const QUIET = 500;

/**
 * Plays speech that arrives in pieces, more or less in time. No two devices count time alike, and
 * networks stall: whatever has piled up is caught up with in pauses and by a slightly quicker pace,
 * so that the delay stays what it was at the beginning.
 */
export class Playout {
  private readonly frames: Int16Array[] = [];
  private queued = 0;
  private usuallyQueued = 0;
  private playing = false;
  private waited = 0;
  private current: Int16Array = new Int16Array();
  private read = 0;
  private pace = 1;
  private between = 0;
  private last = 0;
  private next = 0;

  push(frame: Int16Array): void {
    this.frames.push(frame);
    this.queued += frame.length;
    while (this.queued > LIMIT) this.drop();
  }

  clear(): void {
    this.frames.length = 0;
    this.queued = 0;
    this.current = new Int16Array();
    this.read = 0;
  }

  fill(output: Float32Array): void {
    if (!this.playing) this.start(output.length);
    this.adjustPace(output.length);
    for (let i = 0; i < output.length; i++) {
      this.between += this.pace;
      while (this.between >= 1) {
        this.between -= 1;
        this.last = this.next;
        this.next = this.take();
      }
      output[i] = (this.last + (this.next - this.last) * this.between) / 32768;
    }
  }

  /** Short speech begins after the same time as any other, though it never fills the queue. */
  private start(elapsed: number): void {
    this.waited = this.queued ? this.waited + elapsed : 0;
    if (this.queued < PREFILL && this.waited < PREFILL) return;
    this.playing = true;
    this.waited = 0;
    this.usuallyQueued = this.queued;
  }

  private adjustPace(elapsed: number): void {
    this.usuallyQueued += ((this.queued - this.usuallyQueued) * elapsed) / SMOOTHING;
    const excess = this.playing ? this.usuallyQueued - USUAL : 0;
    if (this.pace === 1) {
      if (Math.abs(excess) > TOLERANCE) this.pace += Math.sign(excess) * CORRECTION;
    } else if ((this.pace - 1) * excess <= 0) {
      this.pace = 1;
      this.between = 0;
    }
  }

  private take(): number {
    if (this.read === this.current.length && this.playing) {
      while (this.queued > PREFILL && isQuiet(this.frames[0]!)) this.drop();
      this.current = this.frames.shift() ?? new Int16Array();
      this.read = 0;
      this.playing = this.current.length > 0;
    }
    // A sound that breaks off would click: it fades instead.
    if (this.read === this.current.length) return this.next * 0.95;
    this.queued--;
    return this.current[this.read++]!;
  }

  private drop(): void {
    this.queued -= this.frames.shift()!.length;
  }
}

function isQuiet(frame: Int16Array): boolean {
  return frame.every((sample) => Math.abs(sample) < QUIET);
}
