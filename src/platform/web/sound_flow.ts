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
  private bytes = 0;
  private unmarked = 0;
  private readonly marked: number[] = [];

  constructor(private readonly mark: () => void) {}

  get isFull(): boolean {
    return this.isYielding && this.bytes > MOST_BYTES;
  }

  add(bytes: number): void {
    // Each mark and its answer cost the phone a message.
    if (!this.isYielding) return;
    this.bytes += bytes;
    this.unmarked += bytes;
    if (this.unmarked < MARK_BYTES) return;
    this.marked.push(this.unmarked);
    this.unmarked = 0;
    this.mark();
  }

  noteAnswer(): void {
    this.bytes -= this.marked.shift() ?? 0;
  }
}
