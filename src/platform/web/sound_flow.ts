/** Some 0.7 s of speech. */
const MOST_BYTES = 12 * 1024;
const MARK_BYTES = 2 * 1024;

/**
 * The sound that is on its way over a line. Much of it holds up all else on a slow one, but bridges a hole. After
 * some of it goes a mark, which the other side answers.
 */
export class SoundFlow {
  /** Whether all else on the line matters more. */
  isYielding = false;
  private sent = 0;
  private marked = 0;
  private arrived = 0;

  constructor(private readonly mark: (sent: number) => void) {}

  get isFull(): boolean {
    return this.isYielding && this.sent - this.arrived > MOST_BYTES;
  }

  add(bytes: number): void {
    // Each mark and its answer cost the phone a message.
    if (!this.isYielding) return;
    this.sent += bytes;
    if (this.sent - this.marked < MARK_BYTES) return;
    this.marked = this.sent;
    this.mark(this.sent);
  }

  /** One answer may stand for several marks. */
  noteAnswer(sent: number): void {
    this.arrived = Math.max(this.arrived, sent);
  }
}
