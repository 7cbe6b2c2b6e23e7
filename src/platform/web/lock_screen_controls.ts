import type { LockScreenControls, RoomButtons, ShownRoom } from '../lock_screen_controls';
import { onSoundAllowed } from './sound_rules';

/** Browsers show a page outside its window only for a sound of more than five seconds. */
const SILENCE_S = 6;
const SILENCE_RATE = 8000;

/** TypeScript doesn't know them everywhere yet, and not every browser has them. */
type CallSession = MediaSession & { setMicrophoneActive?(isActive: boolean): void };

/** The room among what the device plays: in its notifications, and on its lock screen. */
export class WebLockScreenControls implements LockScreenControls {
  private readonly session: CallSession = navigator.mediaSession;
  /** One for all rooms: a phone that has once let it play does so again. */
  private readonly sound = new Audio();
  private isWaiting = false;
  private buttons: RoomButtons | null = null;

  constructor(private readonly pictureSource: (url: string) => string) {
    // Once it has begun it can pause, and costs no battery.
    this.sound.onplaying = () => {
      this.isWaiting = false;
      this.sound.pause();
    };
    onSoundAllowed(() => this.play());
  }

  static get isThere(): boolean {
    return 'mediaSession' in navigator;
  }

  show({ name, text, image }: ShownRoom): void {
    const artwork = image ? [{ src: this.pictureSource(image) }] : [];
    this.session.metadata = new MediaMetadata({ title: name, artist: text, artwork });
    if (this.sound.src) return;
    // Voices don't count as such a sound.
    this.sound.src = silence();
    this.isWaiting = true;
    this.play();
    this.showButtons();
  }

  /** They are there while the room is. */
  offerButtons(buttons: RoomButtons): void {
    this.buttons = buttons;
    if (this.sound.src) this.showButtons();
  }

  end(): void {
    const { session, sound } = this;
    if (!sound.src) return;
    for (const button of ['play', 'pause', 'togglemicrophone', 'hangup']) this.offer(button, null);
    session.metadata = null;
    session.playbackState = 'none';
    this.isWaiting = false;
    URL.revokeObjectURL(sound.src);
    sound.removeAttribute('src');
    sound.load();
  }

  private showButtons(): void {
    if (!this.buttons) return;
    const { sound, microphone, hangUp } = this.buttons;
    this.session.playbackState = sound.isOn ? 'playing' : 'paused';
    // Devices differ in which of the two they show.
    this.offer('play', () => sound.flip());
    this.offer('pause', () => sound.flip());
    this.offer('togglemicrophone', microphone && (() => microphone.flip()));
    this.offer('hangup', () => hangUp());
    this.session.setMicrophoneActive?.(microphone?.isOn ?? false);
  }

  private offer(button: string, press: (() => void) | null): void {
    try {
      this.session.setActionHandler(button as MediaSessionAction, press);
    } catch {
      // This browser has no such button.
    }
  }

  private play(): void {
    if (this.isWaiting) this.sound.play().catch(() => {});
  }
}

/** As a sound file of 8-bit samples. */
function silence(): string {
  const samples = new Uint8Array(SILENCE_S * SILENCE_RATE).fill(128);
  const size = (bytes: number) => new Uint32Array([bytes]);
  const format = new Uint16Array([1, 1, SILENCE_RATE, 0, SILENCE_RATE, 0, 1, 8]);
  const file = ['RIFF', size(36 + samples.length), 'WAVEfmt ', size(16), format];
  return URL.createObjectURL(new Blob([...file, 'data', size(samples.length), samples]));
}
