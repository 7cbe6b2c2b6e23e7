import { FRAME_SAMPLES, SPEECH_RATE } from '../live_sound';

/** What is gathered before speech begins, so that a late packet leaves no gap: at least, and after long gaps. */
const SHORTEST_RESERVE = 4 * FRAME_SAMPLES;
const LONGEST_RESERVE = 20 * FRAME_SAMPLES;
const LIMIT = 40 * FRAME_SAMPLES;
/** After this the next word begins another speech: what has piled up meanwhile waited for the loudspeaker. */
const LONGEST_GAP = 4 * SPEECH_RATE;
/** Whatever of the reserve nobody has needed for so long goes. */
const TRIAL = 10 * SPEECH_RATE;
const TOLERANCE = FRAME_SAMPLES / 2;
/** Too little to be heard as another pitch. */
const CORRECTION = 0.01;
const SMOOTHING = 2 * SPEECH_RATE;
/** Samples below this are a pause between words. */
const QUIET = 500;

/**
 * Plays speech that arrives in pieces, more or less in time. Networks stall, and in some browsers a
 * busy page does: the next such gap is filled from a longer reserve, which goes when no more follow. No
 * two devices count time alike either. Whatever has piled up beyond the reserve is caught up with in
 * pauses and by a slightly quicker pace.
 */
export class JitterBuffer {
  private readonly frames: Int16Array[] = [];
  private queued = 0;
  private reserve = SHORTEST_RESERVE;
  /** How much of it has lain there all the time since the trial began. */
  private unused = Number.POSITIVE_INFINITY;
  private tried = 0;
  private usuallyQueued = 0;
  private playing = false;
  private silent = Number.POSITIVE_INFINITY;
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

  /** What follows begins anew, also what is known of its gaps. */
  clear(): void {
    this.keepReserve(SHORTEST_RESERVE);
    this.frames.length = 0;
    this.queued = 0;
    this.current = new Int16Array();
    this.read = 0;
  }

  fill(output: Float32Array): void {
    if (!this.playing) this.start(output.length);
    this.tryReserve(output.length);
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
    this.silent += elapsed;
    this.waited = this.queued ? this.waited + elapsed : 0;
    if (this.queued < this.reserve && this.waited < this.reserve) return;
    this.playing = true;
    this.waited = 0;
    this.usuallyQueued = this.queued;
    // What was held up comes all at once: as much as the gap was long.
    const isLate = this.queued > this.reserve && this.silent < LONGEST_GAP;
    if (isLate) this.keepReserve(Math.min(this.queued, LONGEST_RESERVE));
    this.silent = 0;
  }

  private tryReserve(elapsed: number): void {
    if (this.playing) this.unused = Math.min(this.unused, this.queued);
    this.tried += elapsed;
    if (this.tried < TRIAL) return;
    this.keepReserve(Math.max(this.reserve - this.unused, SHORTEST_RESERVE));
  }

  private keepReserve(length: number): void {
    this.reserve = length;
    this.unused = Number.POSITIVE_INFINITY;
    this.tried = 0;
  }

  private adjustPace(elapsed: number): void {
    this.usuallyQueued += ((this.queued - this.usuallyQueued) * elapsed) / SMOOTHING;
    // While speech arrives steadily, the queue swings by one frame.
    const excess = this.playing ? this.usuallyQueued - (this.reserve - FRAME_SAMPLES / 2) : 0;
    if (this.pace === 1) {
      if (Math.abs(excess) > TOLERANCE) this.pace += Math.sign(excess) * CORRECTION;
    } else if ((this.pace - 1) * excess <= 0) {
      this.pace = 1;
      this.between = 0;
    }
  }

  private take(): number {
    if (this.read === this.current.length && this.playing) {
      while (this.queued > this.reserve && isQuiet(this.frames[0]!)) this.drop();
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
