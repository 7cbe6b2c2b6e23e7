import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';

/** Without packets for this long, a voice is interrupted: phones send packets during silence, too. */
const INTERRUPTED_AFTER_MS = 500;
/**
 * After the server has reported that a speaker unmuted themselves, their first packets may still be in
 * transit.
 */
const UNMUTE_GRACE_MS = 1000;
/** People pause while they speak. Only muted phones send complete silence for longer: no room is that quiet. */
const MAX_PAUSE_MS = 2000;

/** The state of a voice that arrives over a link. It has to be polled, as browsers have no events for it. */
export class IncomingVoice {
  private lastTimestamp = 0;
  /** When the voice was last found to be arriving, and for how long that counts. */
  private lastGoodAt = 0;
  private goodForMs = 0;
  private lastSoundAt = 0;
  /** Since when the voice has been arriving without an interruption. */
  private steadySince = 0;

  constructor(readonly receiver: RTCRtpReceiver) {}

  /**
   * How long the voice has been arriving without an interruption, in ms; -1 during one. Muted speakers
   * may send nothing.
   */
  steadyTime(isMuted: boolean): number {
    this.checkPackets();
    if (isMuted) this.markGood(UNMUTE_GRACE_MS);
    return this.isInterrupted ? -1 : timeSince(platform.clock, this.steadySince);
  }

  /** Whether the voice is more than silence. */
  get isAudible(): boolean {
    this.checkPackets();
    return timeSince(platform.clock, this.lastSoundAt) <= MAX_PAUSE_MS;
  }

  private checkPackets(): void {
    const [source] = this.receiver.getSynchronizationSources();
    if (!source || source.rtpTimestamp === this.lastTimestamp) return;
    this.lastTimestamp = source.rtpTimestamp;
    this.markGood(INTERRUPTED_AFTER_MS);
    if (source.audioLevel !== 0) this.lastSoundAt = this.lastGoodAt;
  }

  private get isInterrupted(): boolean {
    return timeSince(platform.clock, this.lastGoodAt) > this.goodForMs;
  }

  private markGood(durationMs: number): void {
    const now = platform.clock.now();
    if (this.isInterrupted) this.steadySince = now;
    this.lastGoodAt = now;
    this.goodForMs = durationMs;
  }
}
