/** Samples per second of live speech, which has one channel and 16 bits per sample. */
export const SPEECH_RATE = 8000;
/** Samples per frame of speech, which lasts 60 ms. */
export const FRAME_SAMPLES = 480;

export type OutputRoute = 'speaker' | 'receiver' | 'bluetooth';

/** An open microphone. */
export interface Recording {
  /** The same sound as a track, for connections that send it themselves. */
  readonly track: MediaStreamTrack;
  /** Releases the microphone. */
  close(): void;
}

export interface SpeechPlayer {
  /**
   * Starts or pauses playing. Pausing saves battery, and frames that arrive in the meantime wait.
   * Paused at first.
   */
  setPlaying(playing: boolean): void;
  close(): void;
}

/** A voice that arrives over its own connection. */
export interface VoicePlayer {
  setMuted(muted: boolean): void;
  close(): void;
}

/**
 * The microphone and the loudspeaker during a conversation. The samples pass through message ports, so
 * that they needn't go through the page.
 */
export interface LiveSound {
  /**
   * Opens the microphone, and sends its frames to the port, if there is one. Rejects if no microphone
   * can be opened. `onLost` is called if the device takes the microphone away later. The recording
   * must still be closed then.
   */
  record(
    constraints: Readonly<Record<string, boolean>>,
    port: MessagePort | null,
    onLost: () => void,
  ): Promise<Recording>;
  /**
   * Plays the frames that arrive through the port at a steady pace. `null` discards those that are
   * still waiting.
   */
  play(port: MessagePort): SpeechPlayer;
  /** Plays the track, even if it is muted: browsers count the packets only of tracks that are being played. */
  playVoice(track: MediaStreamTrack, muted: boolean): VoicePlayer;
  /** The listener receives whether the user has to touch the screen before all voices can be heard. */
  onBlockedChange(listener: (isBlocked: boolean) => void): void;
  /** The output that the device has confirmed, null until then. */
  readonly output: OutputRoute | null;
  /** The outputs that the user can currently choose. Empty if the device decides alone. */
  outputs(): Promise<readonly OutputRoute[]>;
  /**
   * Sends the sound to this output. On some phones, the change applies only when a microphone is
   * opened again. Resolves with false if it isn't possible.
   */
  routeTo(route: OutputRoute): Promise<boolean>;
}
