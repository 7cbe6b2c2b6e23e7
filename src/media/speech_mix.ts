import { type Clock, timeSince } from '../platform/clock';
import { SPEECH_RATE } from '../platform/live_sound';

const PERIOD_MS = 500;
/** What a bad network has held back comes as fast, but not for so long. */
const STEADY_PERIODS = 3;
/** What all say at once comes within the time of one frame; later than this the next frames begin. */
const MOMENT_MS = 50;

/**
 * Some relays pass on the frames of each speaker, and nothing in them tells whose they are. But what comes
 * twice as fast as anybody speaks is of two, and so two frames at a time sound together.
 */
export class SpeechMix {
  private speakers = 1;
  /** What has come of the current moment. */
  private moment: Int16Array[] = [];
  private momentBegan = 0;
  private periodBegan = 0;
  private samples = 0;
  private latestCount = 1;
  private steadyPeriods = 0;

  constructor(
    private readonly clock: Pick<Clock, 'now'>,
    /** `null` takes back what has not sounded yet. */
    private readonly play: (frame: Int16Array | null) => void,
  ) {}

  add(frame: Int16Array): void {
    this.count(frame.length);
    // Somebody's frame is lost.
    if (timeSince(this.clock, this.momentBegan) > MOMENT_MS) this.endMoment();
    if (this.moment.length === 0) this.momentBegan = this.clock.now();
    this.moment.push(frame);
    if (this.moment.length >= this.speakers) this.endMoment();
  }

  private count(samples: number): void {
    const elapsed = timeSince(this.clock, this.periodBegan);
    if (elapsed >= PERIOD_MS) {
      const spoken = (this.samples / SPEECH_RATE) * 1000;
      this.applyCount(Math.max(1, Math.round(spoken / elapsed)));
      this.periodBegan = this.clock.now();
      this.samples = 0;
    }
    this.samples += samples;
  }

  private applyCount(count: number): void {
    this.steadyPeriods = count === this.latestCount ? this.steadyPeriods + 1 : 1;
    this.latestCount = count;
    if (count === this.speakers || this.steadyPeriods < STEADY_PERIODS) return;
    this.speakers = count;
    this.moment = [];
    this.play(null);
  }

  private endMoment(): void {
    const [first, ...others] = this.moment;
    this.moment = [];
    if (first) this.play(others.reduce(sum, first));
  }
}

function sum(one: Int16Array, other: Int16Array): Int16Array {
  const [longer, shorter] = one.length < other.length ? [other, one] : [one, other];
  return longer.map((sample, i) => Math.min(Math.max(sample + (shorter[i] ?? 0), -32_768), 32_767));
}
