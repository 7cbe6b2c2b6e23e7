/** Some 0.7 s of speech. */
const MOST_BYTES = 12 * 1024;
const MARK_BYTES = 2 * 1024;

/**
 * The sound that is on its way over a line. Much of it holds up all else on a slow one, but bridges a hole. After
 * some of it goes a mark, which the other side answers. It is measured as it was before it was packed: only so do
 * its bytes tell how long it sounds.
 */
export class AudioFlowControl {
  /** Whether all else on the line matters more. */
  isYielding = false;
  private sent = 0;
  private marked = 0;
  private arrived = 0;
  /** All that the line has got, packed. */
  private packed = 0;
  /** The sound that hasn't left yet, and how much of `packed` has once it leaves. */
  private readonly waiting: { readonly sound: number; readonly until: number }[] = [];

  constructor(
    /** The line's bytes that still wait to leave. */
    private readonly packedWaiting: () => number,
    /** Sound that would wait for longer than this comes too late: it is dropped, as a network would. */
    private readonly mostWaiting: number,
    private readonly mark: (sent: number) => void,
  ) {}

  get isFull(): boolean {
    if (this.isYielding && this.sent - this.arrived > MOST_BYTES) return true;
    const left = this.packed - this.packedWaiting();
    while (this.waiting[0] && this.waiting[0].until <= left) this.waiting.shift();
    return this.waiting.reduce((sum, { sound }) => sum + sound, 0) > this.mostWaiting;
  }

  add(sound: number, packed: number): void {
    this.packed += packed;
    this.waiting.push({ sound, until: this.packed });
    // Each mark and its answer cost the phone a message.
    if (!this.isYielding) return;
    this.sent += sound;
    if (this.sent - this.marked < MARK_BYTES) return;
    this.marked = this.sent;
    this.mark(this.sent);
  }

  /** One answer may stand for several marks. */
  noteAnswer(sent: number): void {
    this.arrived = Math.max(this.arrived, sent);
  }
}
