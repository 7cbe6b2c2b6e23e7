import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';

/** A voice without a packet for so long has stopped coming: also silence is sent. */
const BROKEN_OFF_MS = 500;
/** Phones that are muted send a silence that no room has. People pause. */
const LONGEST_PAUSE_MS = 2000;

/** What comes of a voice over a link. Whoever asks has to ask again and again: nothing else tells of it. */
export class IncomingVoice {
  private lastPacket = 0;
  private packetAt = 0;
  private soundAt = 0;
  /** Since when it has come without a break. */
  private steadySince = 0;

  constructor(readonly receiver: RTCRtpReceiver) {}

  /** For how long it has come without a break, -1 when it doesn't. */
  get steadyTime(): number {
    this.read();
    const { clock } = platform;
    if (timeSince(clock, this.packetAt) > BROKEN_OFF_MS) return -1;
    return timeSince(clock, this.steadySince);
  }

  /** Whether it brings more than silence. */
  get isSounding(): boolean {
    this.read();
    return timeSince(platform.clock, this.soundAt) <= LONGEST_PAUSE_MS;
  }

  private read(): void {
    const [source] = this.receiver.getSynchronizationSources();
    if (!source || source.rtpTimestamp === this.lastPacket) return;
    const { clock } = platform;
    if (timeSince(clock, this.packetAt) > BROKEN_OFF_MS) this.steadySince = clock.now();
    this.lastPacket = source.rtpTimestamp;
    this.packetAt = clock.now();
    if (source.audioLevel !== 0) this.soundAt = this.packetAt;
  }
}
