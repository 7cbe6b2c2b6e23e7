/** Live speech: 16-bit samples of one channel, this many a second. */
export const SPEECH_RATE = 8000;
/** Samples in one piece of speech: 60 ms. */
export const FRAME_SAMPLES = 480;

export type OutputRoute = 'speaker' | 'receiver' | 'bluetooth';

/** An open microphone. */
export interface Recording {
  /** The same sound for those who send it over another way. */
  readonly track: MediaStreamTrack;
  /** Gives the microphone back to the device. */
  close(): void;
}

export interface Speaker {
  /** Sounds, or rests to spare the battery; it begins at rest. What arrives at rest waits. */
  setAwake(awake: boolean): void;
  close(): void;
}

/** A voice that comes over a connection of its own. */
export interface PlayedVoice {
  setMuted(muted: boolean): void;
  close(): void;
}

/**
 * The microphone and the loudspeaker while people talk. The sound passes through message ports as
 * arrays of samples, so that its way need not lead through the page.
 */
export interface LiveSound {
  /**
   * Opens the microphone and sends one frame after the other to the port, if there is one. Rejects when
   * there is none to be had. `onLost` is called when the device takes it away later; it is still to be
   * closed then.
   */
  record(
    wish: Readonly<Record<string, boolean>>,
    port: MessagePort | null,
    onLost: () => void,
  ): Promise<Recording>;
  /** Plays what comes through the port at a steady pace; `null` makes it forget what waits. */
  play(port: MessagePort): Speaker;
  /** Plays the track's sound from now on. Without the sound of a track nothing counts its packets. */
  playVoice(track: MediaStreamTrack, muted: boolean): PlayedVoice;
  /** Reports each time whether the user has to touch the screen to hear all of the others. */
  onBlockedChange(listener: (isBlocked: boolean) => void): void;
  /** Where the device has said that it plays the sound, null until it has. */
  readonly output: OutputRoute | null;
  /** Where the user can send the sound now; nothing where the device decides alone. */
  outputs(): Promise<readonly OutputRoute[]>;
  /**
   * Sends the sound there, on some phones only with the next microphone that is opened. False where
   * it can't be sent there.
   */
  routeTo(route: OutputRoute): Promise<boolean>;
}
