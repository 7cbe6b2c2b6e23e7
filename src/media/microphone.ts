import type { Recording } from '../platform/live_sound';
import { platform } from '../platform/platform';
import { personalSettings } from '../settings/personal_settings';

/**
 * The phone's microphone, for the room or for a private call. The room and a call can have it open at
 * the same time.
 */
export class Microphone {
  private recording: Recording | null = null;
  /**
   * Identifies the latest call to `open`; null while closed. If an older call opens a microphone, that
   * microphone is closed immediately.
   */
  private request: object | null = null;
  private isMuted = false;

  constructor(
    /**
     * Called when the device has taken the microphone away. Another microphone may still be available,
     * for example after a headset was switched off.
     */
    private readonly onLost: () => void,
  ) {}

  /** Whether the microphone is open, muted or not, or is being opened. */
  get isOn(): boolean {
    return this.request !== null;
  }

  get track(): MediaStreamTrack | null {
    return this.recording?.track ?? null;
  }

  /**
   * Opens the microphone, and sends its samples to the port if one is given. Rejects if no microphone
   * can be opened.
   */
  async open(port: MessagePort | null = null): Promise<void> {
    this.close();
    const request = {};
    this.request = request;
    try {
      const recording = await platform.liveSound.record(
        personalSettings.audioConstraints,
        port,
        () => this.handleLoss(),
      );
      if (this.request !== request) return recording.close();
      this.recording = recording;
      this.setMuted(this.isMuted);
    } catch (error) {
      if (this.request !== request) return;
      this.request = null;
      throw error;
    }
  }

  setMuted(isMuted: boolean): void {
    this.isMuted = isMuted;
    if (this.track) this.track.enabled = !isMuted;
  }

  close(): void {
    this.request = null;
    this.recording?.close();
    this.recording = null;
  }

  private handleLoss(): void {
    this.close();
    this.onLost();
  }
}
