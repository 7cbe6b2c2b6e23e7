export interface MediaRequest {
  readonly audio?: boolean | Readonly<Record<string, boolean>>;
  readonly video?: boolean | MediaTrackConstraints;
}

/** The limits to which a picture is scaled down and compressed. */
export interface PictureLimits {
  /** The maximum length of the longer side, in pixels. */
  readonly side: number;
  /** The compression quality, from 0 to 1. */
  readonly quality: number;
  /**
   * Whether to preserve animation and transparency. Otherwise the result is a still picture on a white
   * background.
   */
  readonly keepsAnimationAndAlpha?: boolean;
}

/** Thrown if a picture is too large for phones to display. */
export class PictureTooLarge extends Error {}

/** Other functions of the phone: screen, sounds, vibration, clipboard, camera and photos. */
export interface Phone {
  /** Plays one of the app's short sounds. Rejects if it can't be played. */
  playSound(asset: string, volume: number): Promise<void>;
  selectionClick(): void;
  lightImpact(): void;
  /** Vibrates long enough for the user to feel it with the phone in a pocket. */
  vibrate(): void;
  copyText(text: string): Promise<void>;
  openLink(url: string): void;
  keepScreenOn(on: boolean): Promise<void>;
  /** Tells the listener whether the app is in the foreground: immediately, and after each change. */
  onForegroundChange(listener: (foreground: boolean) => void): void;
  /**
   * Tests access by opening the microphone or camera briefly. Rejects with the same errors as opening it
   * for use.
   */
  probeMedia(request: MediaRequest): Promise<void>;
  /** Lets the user pick a picture. If they pick none, it resolves with null, or in some browsers never. */
  pickImage(): Promise<File | null>;
  /**
   * Prepares a picture for sending: scales it down and removes metadata, such as where it was taken, but
   * keeps the file name. This can take seconds. Rejects if the picture can't be read, or with
   * `PictureTooLarge`.
   */
  prepareImage(picture: File, size: PictureLimits): Promise<File>;
}
