import { FRAME_SAMPLES, SPEECH_RATE } from '../live_sound';

/**
 * The minimum and maximum reserve: the number of samples that must be waiting before speech starts, so
 * that a late packet causes no gap. The reserve grows after long gaps.
 */
const MIN_RESERVE = 4 * FRAME_SAMPLES;
const MAX_RESERVE = 20 * FRAME_SAMPLES;
const MAX_QUEUED = 40 * FRAME_SAMPLES;
/**
 * If samples have piled up after a longer silence than this, they were waiting for the loudspeaker, not
 * for the network.
 */
const MAX_GAP = 4 * SPEECH_RATE;
/** If part of the reserve isn't needed for this long, the reserve shrinks by that part. */
const TRIAL_PERIOD = 10 * SPEECH_RATE;
const TOLERANCE = FRAME_SAMPLES / 2;
/** How much the playback speed is changed. Listeners don't notice such a small change in pitch. */
const PACE_CORRECTION = 0.01;
const SMOOTHING_PERIOD = 2 * SPEECH_RATE;
/** Samples below this level count as a pause between words. */
const QUIET_LEVEL = 500;

/**
 * Plays speech that arrives at irregular intervals. Networks stall, and in some browsers busy pages do,
 * too. After such a gap, the reserve grows so that it covers the next one, and shrinks again if no other
 * gap follows. The clocks of the two devices also differ, so samples beyond the reserve are skipped
 * during pauses, or played slightly faster.
 */
export class JitterBuffer {
  private readonly frames: Int16Array[] = [];
  private queued = 0;
  private reserve = MIN_RESERVE;
  /**
   * The minimum number of waiting samples in the current trial period. This part of the reserve wasn't
   * needed.
   */
  private unusedReserve = Number.POSITIVE_INFINITY;
  private trialElapsed = 0;
  private averageQueued = 0;
  private isPlaying = false;
  private silentFor = Number.POSITIVE_INFINITY;
  private waitedFor = 0;
  private currentFrame: Int16Array = new Int16Array();
  private position = 0;
  private pace = 1;
  private fraction = 0;
  private previousSample = 0;
  private nextSample = 0;

  push(frame: Int16Array): void {
    this.frames.push(frame);
    this.queued += frame.length;
    while (this.queued > MAX_QUEUED) this.dropFrame();
  }

  /** Discards all samples, and forgets earlier gaps. */
  clear(): void {
    this.setReserve(MIN_RESERVE);
    this.frames.length = 0;
    this.queued = 0;
    this.currentFrame = new Int16Array();
    this.position = 0;
  }

  fill(output: Float32Array): void {
    if (!this.isPlaying) this.startIfReady(output.length);
    this.reduceReserve(output.length);
    this.adjustPace(output.length);
    for (let i = 0; i < output.length; i++) {
      this.fraction += this.pace;
      while (this.fraction >= 1) {
        this.fraction -= 1;
        this.previousSample = this.nextSample;
        this.nextSample = this.takeSample();
      }
      output[i] =
        (this.previousSample + (this.nextSample - this.previousSample) * this.fraction) / 32768;
    }
  }

  /**
   * Starts playback once the reserve is full. Short speech may never fill it, so playback also starts
   * after the time that the reserve would last.
   */
  private startIfReady(elapsed: number): void {
    this.silentFor += elapsed;
    this.waitedFor = this.queued ? this.waitedFor + elapsed : 0;
    if (this.queued < this.reserve && this.waitedFor < this.reserve) return;
    this.isPlaying = true;
    this.waitedFor = 0;
    this.averageQueued = this.queued;
    // Delayed frames arrive all at once, so their number shows how long the gap was.
    const isLate = this.queued > this.reserve && this.silentFor < MAX_GAP;
    if (isLate) this.setReserve(Math.min(this.queued, MAX_RESERVE));
    this.silentFor = 0;
  }

  private reduceReserve(elapsed: number): void {
    if (this.isPlaying) this.unusedReserve = Math.min(this.unusedReserve, this.queued);
    this.trialElapsed += elapsed;
    if (this.trialElapsed < TRIAL_PERIOD) return;
    this.setReserve(Math.max(this.reserve - this.unusedReserve, MIN_RESERVE));
  }

  private setReserve(length: number): void {
    this.reserve = length;
    this.unusedReserve = Number.POSITIVE_INFINITY;
    this.trialElapsed = 0;
  }

  private adjustPace(elapsed: number): void {
    this.averageQueued += ((this.queued - this.averageQueued) * elapsed) / SMOOTHING_PERIOD;
    // While speech arrives steadily, the number of waiting samples varies by one frame, so compare with
    // the middle.
    const excess = this.isPlaying ? this.averageQueued - (this.reserve - FRAME_SAMPLES / 2) : 0;
    if (this.pace === 1) {
      if (Math.abs(excess) > TOLERANCE) this.pace += Math.sign(excess) * PACE_CORRECTION;
    } else if ((this.pace - 1) * excess <= 0) {
      this.pace = 1;
      this.fraction = 0;
    }
  }

  private takeSample(): number {
    if (this.position === this.currentFrame.length && this.isPlaying) {
      while (this.queued > this.reserve && isQuiet(this.frames[0]!)) this.dropFrame();
      this.currentFrame = this.frames.shift() ?? new Int16Array();
      this.position = 0;
      this.isPlaying = this.currentFrame.length > 0;
    }
    // Fade out, because an abrupt end would be heard as a click.
    if (this.position === this.currentFrame.length) return this.nextSample * 0.95;
    this.queued--;
    return this.currentFrame[this.position++]!;
  }

  private dropFrame(): void {
    this.queued -= this.frames.shift()!.length;
  }
}

function isQuiet(frame: Int16Array): boolean {
  return frame.every((sample) => Math.abs(sample) < QUIET_LEVEL);
}
