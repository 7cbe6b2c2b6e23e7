/** The sample rate of live speech, per second. Speech is mono with 16 bits per sample. */
export const SPEECH_RATE = 8000;
/** The number of samples in a frame of speech, which lasts 60 ms. */
export const FRAME_SAMPLES = 480;

export type OutputRoute = 'speaker' | 'receiver' | 'bluetooth';

/** An open microphone. */
export interface Recording {
  /** The microphone's track, for connections that send the sound themselves. */
  readonly track: MediaStreamTrack;
  /** Releases the microphone. */
  close(): void;
}

export interface SpeechPlayer {
  /**
   * Starts or pauses playback. Initially paused. Pausing saves battery; frames that arrive in the
   * meantime wait.
   */
  setPlaying(playing: boolean): void;
  close(): void;
}

/** Plays a voice that arrives over its own connection. */
export interface VoicePlayer {
  setMuted(muted: boolean): void;
  close(): void;
}

/**
 * The microphone and loudspeaker for live speech. Samples are sent through message ports, so that they
 * can bypass the page.
 */
export interface LiveSound {
  /**
   * Opens the microphone and sends its frames to the port, if one is given. Rejects if no microphone can
   * be opened. `onLost` is called if the device takes the microphone away later. The caller must still
   * close the recording then.
   */
  record(
    constraints: Readonly<Record<string, boolean>>,
    port: MessagePort | null,
    onLost: () => void,
  ): Promise<Recording>;
  /**
   * Plays the frames that arrive through the port, at a steady pace. `null` discards the frames that are
   * still waiting.
   */
  play(port: MessagePort): SpeechPlayer;
  /**
   * Plays the track. Muted tracks are played silently, because browsers count packets only for tracks
   * that are playing.
   */
  playVoice(track: MediaStreamTrack, muted: boolean): VoicePlayer;
  /**
   * Calls the listener with true when the user has to touch the screen to hear all voices, and with
   * false when they don't.
   */
  onBlockedChange(listener: (isBlocked: boolean) => void): void;
  /** The output that the device has confirmed; null until then. */
  readonly output: OutputRoute | null;
  /** The outputs that the user can currently choose from. Empty if only the device can choose. */
  outputs(): Promise<readonly OutputRoute[]>;
  /**
   * Switches the sound to this output. On some phones, the switch takes effect only when a microphone is
   * next opened. Resolves with false if switching isn't possible.
   */
  routeTo(route: OutputRoute): Promise<boolean>;
}
