export interface MediaWish {
  readonly audio?: boolean | Readonly<Record<string, boolean>>;
  readonly video?: boolean | MediaTrackConstraints;
}

/** How large a picture comes at most. */
export interface PictureSize {
  /** The longer side, in pixels. */
  readonly side: number;
  /** Of a JPEG, from 0 to 1. */
  readonly quality: number;
  /** Whether it still moves, and is see-through, where it was. Otherwise it is a still picture on white. */
  readonly keepsLook?: boolean;
}

/** What is wrong with a picture that phones can't show because of its size. */
export class PictureTooLarge extends Error {}

/** The phone in the user's hand: its screen, sounds, buttons and surroundings. */
export interface Phone {
  /** Plays a short sound of the app's own; rejects when it cannot be played. */
  playSound(asset: string, volume: number): Promise<void>;
  selectionClick(): void;
  lightImpact(): void;
  /** Shakes for long enough to be felt in a pocket. */
  vibrate(): void;
  copyText(text: string): Promise<void>;
  openLink(url: string): void;
  keepScreenOn(on: boolean): Promise<void>;
  /** Reports whether the app is in the foreground (true) or background (false): now, and each change. */
  onForegroundChange(listener: (foreground: boolean) => void): void;
  /** Opens the microphone or camera for a moment and closes it again. Rejects as opening does. */
  probeMedia(wish: MediaWish): Promise<void>;
  /** Lets the user pick a picture, null when none was picked. */
  pickImage(): Promise<File | null>;
  /**
   * The picture as others can be shown it, under its name, without a note of where it was taken. This can take
   * seconds. Rejects for one that can't be read, and with `PictureTooLarge`.
   */
  fitImage(picture: File, size: PictureSize): Promise<File>;
}
