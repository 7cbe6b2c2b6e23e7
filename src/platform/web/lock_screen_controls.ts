import type { LockScreenControls, RoomButtons, ShownRoom } from '../lock_screen_controls';
import { onSoundAllowed } from './audio_session';

/**
 * The length of the silent sound. Browsers show controls on the lock screen only for sounds longer than
 * five seconds.
 */
const SILENCE_SECONDS = 6;
const SILENCE_RATE = 8000;

/** `setMicrophoneActive` is missing in some browsers, and in some versions of TypeScript's types. */
type CallSession = MediaSession & { setMicrophoneActive?(isActive: boolean): void };

/** Shows the room as if it were playing media, in the device's notifications and on its lock screen. */
export class WebLockScreenControls implements LockScreenControls {
  private readonly session: CallSession = navigator.mediaSession;
  /**
   * Plays silence. Reused for all rooms, because a phone that has once allowed an element to play will
   * allow it again.
   */
  private readonly silentAudio = new Audio();
  private isStartPending = false;
  private buttons: RoomButtons | null = null;

  constructor(private readonly pictureSource: (url: string) => string) {
    // The controls stay visible once the silent sound has started, so pause it to save battery.
    this.silentAudio.onplaying = () => {
      this.isStartPending = false;
      this.silentAudio.pause();
    };
    onSoundAllowed(() => this.play());
  }

  static get isSupported(): boolean {
    return 'mediaSession' in navigator;
  }

  show({ name, text, image }: ShownRoom): void {
    const artwork = image ? [{ src: this.pictureSource(image) }] : [];
    this.session.metadata = new MediaMetadata({ title: name, artist: text, artwork });
    if (this.silentAudio.src) return;
    // Play a silent sound, because browsers don't show the controls for voices alone.
    this.silentAudio.src = createSilence();
    this.isStartPending = true;
    this.play();
    this.showButtons();
  }

  /** Sets the buttons, which are shown only while a room is shown. */
  setButtons(buttons: RoomButtons): void {
    this.buttons = buttons;
    if (this.silentAudio.src) this.showButtons();
  }

  end(): void {
    const { session, silentAudio } = this;
    if (!silentAudio.src) return;
    for (const button of ['play', 'pause', 'togglemicrophone', 'hangup'])
      this.setAction(button, null);
    session.metadata = null;
    session.playbackState = 'none';
    this.isStartPending = false;
    URL.revokeObjectURL(silentAudio.src);
    silentAudio.removeAttribute('src');
    silentAudio.load();
  }

  private showButtons(): void {
    if (!this.buttons) return;
    const { sound, microphone, hangUp } = this.buttons;
    this.session.playbackState = sound.isOn ? 'playing' : 'paused';
    // Some devices show the play button, others the pause button.
    this.setAction('play', () => sound.flip());
    this.setAction('pause', () => sound.flip());
    this.setAction('togglemicrophone', microphone && (() => microphone.flip()));
    this.setAction('hangup', () => hangUp());
    this.session.setMicrophoneActive?.(microphone?.isOn ?? false);
  }

  private setAction(button: string, onPress: (() => void) | null): void {
    try {
      this.session.setActionHandler(button as MediaSessionAction, onPress);
    } catch {
      // This browser doesn't support the button.
    }
  }

  private play(): void {
    if (this.isStartPending) this.silentAudio.play().catch(() => {});
  }
}

/** Returns the URL of a silent WAV file with 8-bit samples. */
function createSilence(): string {
  const samples = new Uint8Array(SILENCE_SECONDS * SILENCE_RATE).fill(128);
  const uint32 = (bytes: number) => new Uint32Array([bytes]);
  const format = new Uint16Array([1, 1, SILENCE_RATE, 0, SILENCE_RATE, 0, 1, 8]);
  const file = ['RIFF', uint32(36 + samples.length), 'WAVEfmt ', uint32(16), format];
  return URL.createObjectURL(new Blob([...file, 'data', uint32(samples.length), samples]));
}
