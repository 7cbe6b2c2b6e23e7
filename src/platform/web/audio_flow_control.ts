/** How much audio may be unconfirmed while yielding: about 0.7 s of speech. */
const MAX_UNCONFIRMED_BYTES = 12 * 1024;
const MARK_INTERVAL_BYTES = 2 * 1024;

/**
 * Limits the amount of audio in transit. On a slow connection, too much audio would delay all other
 * traffic, but some audio in transit bridges interruptions. The amount is measured with marks that are
 * sent between the audio and confirmed by the other side. It is counted in bytes before packing, because
 * only these are proportional to the duration.
 */
export class AudioFlowControl {
  /** Whether the audio yields to all other traffic. */
  isYielding = false;
  private sent = 0;
  private lastMark = 0;
  private confirmed = 0;
  /** The number of bytes passed to the connection, after packing. */
  private totalPacked = 0;
  /**
   * Audio that hasn't been sent yet. Each entry counts as sent once the connection has sent `until`
   * packed bytes.
   */
  private readonly waiting: { readonly sound: number; readonly until: number }[] = [];

  constructor(
    /** Returns the number of packed bytes that the connection hasn't sent yet. */
    private readonly bufferedBytes: () => number,
    /**
     * How much audio may wait to be sent, in bytes before packing. Any more would arrive too late, so it
     * is dropped, as a network would do.
     */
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
    // Marks are sent only when needed, because each mark and each confirmation costs the phone a message.
    if (!this.isYielding) return;
    this.sent += sound;
    if (this.sent - this.lastMark < MARK_INTERVAL_BYTES) return;
    this.lastMark = this.sent;
    this.sendMark(this.sent);
  }

  /** A single confirmation may cover several marks. */
  confirm(sent: number): void {
    this.confirmed = Math.max(this.confirmed, sent);
  }
}
