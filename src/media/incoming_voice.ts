import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';

/** A voice without a packet for so long has stopped coming: also silence is sent. */
const BROKEN_OFF_MS = 500;
/** After the news that somebody has unmuted themselves, their first word may still be on its way. */
const RESUMING_MS = 1000;
/** Phones that are muted send a silence that no room has. People pause. */
const LONGEST_PAUSE_MS = 2000;

/** What comes of a voice over a link. Whoever asks has to ask again and again: nothing else tells of it. */
export class IncomingVoice {
  private lastPacket = 0;
  /** When it was last as it should be, and how long that counts. */
  private goodAt = 0;
  private patience = 0;
  private soundAt = 0;
  /** Since when it has come without a break. */
  private steadySince = 0;

  constructor(readonly receiver: RTCRtpReceiver) {}

  /** For how long it has come without a break, -1 when it doesn't. Nothing has to come from whoever is muted. */
  steadyTime(isMuted: boolean): number {
    this.read();
    if (isMuted) this.noteGood(RESUMING_MS);
    return this.isBrokenOff ? -1 : timeSince(platform.clock, this.steadySince);
  }

  /** Whether it brings more than silence. */
  get isSounding(): boolean {
    this.read();
    return timeSince(platform.clock, this.soundAt) <= LONGEST_PAUSE_MS;
  }

  private read(): void {
    const [source] = this.receiver.getSynchronizationSources();
    if (!source || source.rtpTimestamp === this.lastPacket) return;
    this.lastPacket = source.rtpTimestamp;
    this.noteGood(BROKEN_OFF_MS);
    if (source.audioLevel !== 0) this.soundAt = this.goodAt;
  }

  private get isBrokenOff(): boolean {
    return timeSince(platform.clock, this.goodAt) > this.patience;
  }

  private noteGood(patience: number): void {
    const now = platform.clock.now();
    if (this.isBrokenOff) this.steadySince = now;
    this.goodAt = now;
    this.patience = patience;
  }
}
