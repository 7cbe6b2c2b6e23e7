import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';

/** A voice without a packet for so long has stopped coming: also silence is sent. */
const INTERRUPTED_AFTER_MS = 500;
/** After the news that somebody has unmuted themselves, their first word may still be on its way. */
const UNMUTE_GRACE_MS = 1000;
/** Phones that are muted send a silence that no room has. People pause. */
const MAX_PAUSE_MS = 2000;

/** What comes of a voice over a link. Whoever asks has to ask again and again: nothing else tells of it. */
export class IncomingVoice {
  private lastTimestamp = 0;
  /** When it was last as it should be, and how long that counts. */
  private lastGoodAt = 0;
  private goodForMs = 0;
  private lastSoundAt = 0;
  /** Since when it has come without a break. */
  private steadySince = 0;

  constructor(readonly receiver: RTCRtpReceiver) {}

  /** For how long it has come without a break, -1 when it doesn't. Nothing has to come from whoever is muted. */
  steadyTime(isMuted: boolean): number {
    this.checkPackets();
    if (isMuted) this.markGood(UNMUTE_GRACE_MS);
    return this.isInterrupted ? -1 : timeSince(platform.clock, this.steadySince);
  }

  /** Whether it brings more than silence. */
  get isSounding(): boolean {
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
