import { type Clock, timeSince } from '../platform/clock';
import { SPEECH_RATE } from '../platform/live_sound';

const MEASURE_MS = 500;
/**
 * How many equal estimates in a row it takes to change the speaker count. After a network delay, the
 * frames of one speaker can arrive as fast as those of several, but not for this long.
 */
const MIN_EQUAL_PERIODS = 3;
/**
 * Frames that were spoken at the same time arrive within this time of each other. Later frames belong to
 * the next 60 ms of speech.
 */
const MAX_SPREAD_MS = 50;

/**
 * Mixes the frames of several speakers. Some relays forward everybody's frames without saying who sent
 * them. If frames arrive twice as fast as one person speaks, there must be two speakers, so the frames
 * are mixed in pairs.
 */
export class SpeechMixer {
  private speakerCount = 1;
  /** The received frames that will be mixed and played together. */
  private pending: Int16Array[] = [];
  private pendingSince = 0;
  private periodStart = 0;
  private periodSamples = 0;
  private latestEstimate = 1;
  private equalPeriods = 0;

  constructor(
    private readonly clock: Pick<Clock, 'now'>,
    /** Plays a frame; `null` discards all frames that haven't been played yet. */
    private readonly play: (frame: Int16Array | null) => void,
  ) {}

  add(frame: Int16Array): void {
    this.measure(frame.length);
    // If a speaker's frame was lost, play the other frames without it.
    if (timeSince(this.clock, this.pendingSince) > MAX_SPREAD_MS) this.playPending();
    if (this.pending.length === 0) this.pendingSince = this.clock.now();
    this.pending.push(frame);
    if (this.pending.length >= this.speakerCount) this.playPending();
  }

  private measure(samples: number): void {
    const elapsed = timeSince(this.clock, this.periodStart);
    if (elapsed >= MEASURE_MS) {
      const spoken = (this.periodSamples / SPEECH_RATE) * 1000;
      this.applyEstimate(Math.max(1, Math.round(spoken / elapsed)));
      this.periodStart = this.clock.now();
      this.periodSamples = 0;
    }
    this.periodSamples += samples;
  }

  private applyEstimate(estimate: number): void {
    this.equalPeriods = estimate === this.latestEstimate ? this.equalPeriods + 1 : 1;
    this.latestEstimate = estimate;
    if (estimate === this.speakerCount || this.equalPeriods < MIN_EQUAL_PERIODS) return;
    this.speakerCount = estimate;
    this.pending = [];
    this.play(null);
  }

  private playPending(): void {
    const [first, ...others] = this.pending;
    this.pending = [];
    if (first) this.play(others.reduce(mixFrames, first));
  }
}

function mixFrames(first: Int16Array, second: Int16Array): Int16Array {
  const [longer, shorter] = first.length < second.length ? [second, first] : [first, second];
  return longer.map((sample, i) => Math.min(Math.max(sample + (shorter[i] ?? 0), -32_768), 32_767));
}
