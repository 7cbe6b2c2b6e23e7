/** Some 0.7 s of speech. */
const MAX_UNCONFIRMED_BYTES = 12 * 1024;
const MARK_INTERVAL_BYTES = 2 * 1024;

/**
 * The sound that is on its way over a line. Much of it holds up all else on a slow one, but bridges a hole. After
 * some of it goes a mark, which the other side answers. It is measured as it was before it was packed: only so do
 * its bytes tell how long it sounds.
 */
export class AudioFlowControl {
  /** Whether all else on the line matters more. */
  isYielding = false;
  private sent = 0;
  private lastMark = 0;
  private confirmed = 0;
  /** All that the line has got, packed. */
  private totalPacked = 0;
  /** The sound that hasn't left yet, and how much of `packed` has once it leaves. */
  private readonly waiting: { readonly sound: number; readonly until: number }[] = [];

  constructor(
    /** The line's bytes that still wait to leave. */
    private readonly bufferedBytes: () => number,
    /** Sound that would wait for longer than this comes too late: it is dropped, as a network would. */
    private readonly maxWaiting: number,
    private readonly sendMark: (sent: number) => void,
  ) {}

  get isFull(): boolean {
    if (this.isYielding && this.sent - this.confirmed > MAX_UNCONFIRMED_BYTES) return true;
    const packedSent = this.totalPacked - this.bufferedBytes();
    while (this.waiting[0] && this.waiting[0].until <= packedSent) this.waiting.shift();
    return this.waiting.reduce((sum, { sound }) => sum + sound, 0) > this.maxWaiting;
  }

  add(sound: number, packed: number): void {
    this.totalPacked += packed;
    this.waiting.push({ sound, until: this.totalPacked });
    // Each mark and its answer cost the phone a message.
    if (!this.isYielding) return;
    this.sent += sound;
    if (this.sent - this.lastMark < MARK_INTERVAL_BYTES) return;
    this.lastMark = this.sent;
    this.sendMark(this.sent);
  }

  /** One answer may stand for several marks. */
  noteAnswer(sent: number): void {
    this.confirmed = Math.max(this.confirmed, sent);
  }
}
