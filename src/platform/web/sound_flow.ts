/** Some 0.7 s of speech: as much as a far line holds by its length. */
const MOST_BYTES = 12 * 1024;
const MARK_BYTES = 2 * 1024;

/**
 * The sound that is on its way over a line, which may be slow: more would come too late, and hold up all else there.
 * After some of it goes a mark, which the other side answers.
 */
export class SoundFlow {
  private bytes = 0;
  private unmarked = 0;
  private readonly marked: number[] = [];

  constructor(private readonly mark: () => void) {}

  get isFull(): boolean {
    return this.bytes > MOST_BYTES;
  }

  add(bytes: number): void {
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
