import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';

/**
 * A voice counts as interrupted if no packets arrive for this long. Phones send packets during silence,
 * too.
 */
const INTERRUPTED_AFTER_MS = 500;
/**
 * How long to wait for a speaker's first packets after the server has reported that they unmuted
 * themselves.
 */
const UNMUTE_GRACE_MS = 1000;
/**
 * How long a speaker may pause. Longer complete silence means that the phone is muted: no room is that
 * quiet.
 */
const MAX_PAUSE_MS = 2000;

/** Monitors a voice that arrives over a link. It must be polled, because browsers have no events for this. */
export class IncomingVoice {
  private lastTimestamp = 0;
  private lastPacketAt = 0;
  /** The volume of the last packet, from 0 to 1. */
  private lastVolume = 0;
  /** When the voice last arrived, and how long it then counts as uninterrupted. */
  private lastGoodAt = 0;
  private goodForMs = 0;
  private lastSoundAt = 0;
  /** When the voice began to arrive without interruption. */
  private steadySince = 0;

  constructor(readonly receiver: RTCRtpReceiver) {}

  /**
   * How long the voice has been arriving without interruption, in ms; -1 while it is interrupted. A
   * muted speaker's voice doesn't count as interrupted, as their phone may send nothing.
   */
  steadyTime(isMuted: boolean): number {
    this.checkPackets();
    if (isMuted) this.markGood(UNMUTE_GRACE_MS);
    return this.isInterrupted ? -1 : timeSince(platform.clock, this.steadySince);
  }

  /** Whether the speaker can be heard. Short pauses count as audible. */
  get isAudible(): boolean {
    this.checkPackets();
    return timeSince(platform.clock, this.lastSoundAt) <= MAX_PAUSE_MS;
  }

  /** The speaker's volume, from 0 to 100; 0 if no packets arrive, or if the browser doesn't report it. */
  get level(): number {
    this.checkPackets();
    // Browsers keep reporting the volume of the last packet.
    const isArriving = timeSince(platform.clock, this.lastPacketAt) <= INTERRUPTED_AFTER_MS;
    return isArriving ? 100 * Math.sqrt(this.lastVolume) : 0;
  }

  private checkPackets(): void {
    const [source] = this.receiver.getSynchronizationSources();
    if (!source || source.rtpTimestamp === this.lastTimestamp) return;
    this.lastTimestamp = source.rtpTimestamp;
    this.lastVolume = source.audioLevel ?? 0;
    this.markGood(INTERRUPTED_AFTER_MS);
    this.lastPacketAt = this.lastGoodAt;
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
