/** About 0.7 s of speech. */
const MAX_UNCONFIRMED_BYTES = 12 * 1024;
const MARK_INTERVAL_BYTES = 2 * 1024;

/**
 * Limits the audio that is in transit. On a slow connection, too much would delay all other traffic,
 * but some of it bridges interruptions. To measure it, marks are sent in between, and the other side
 * confirms them. The audio is counted in bytes before packing, as only these show how long it lasts.
 */
export class AudioFlowControl {
  /** Whether all other traffic takes priority. */
  isYielding = false;
  private sent = 0;
  private lastMark = 0;
  private confirmed = 0;
  /** All bytes passed to the connection, after packing. */
  private totalPacked = 0;
  /** Audio that hasn't been sent yet. It has left once the connection has sent `until` packed bytes. */
  private readonly waiting: { readonly sound: number; readonly until: number }[] = [];

  constructor(
    /** The packed bytes that the connection hasn't sent yet. */
    private readonly bufferedBytes: () => number,
    /**
     * How much audio may wait, in bytes before packing. More would arrive too late and is dropped, as
     * a network would do.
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
    // Each mark, and each confirmation, costs the phone a message.
    if (!this.isYielding) return;
    this.sent += sound;
    if (this.sent - this.lastMark < MARK_INTERVAL_BYTES) return;
    this.lastMark = this.sent;
    this.sendMark(this.sent);
  }

  /** One confirmation may stand for several marks. */
  confirm(sent: number): void {
    this.confirmed = Math.max(this.confirmed, sent);
  }
}
