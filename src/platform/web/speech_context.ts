import { FRAME_SAMPLES, SPEECH_RATE } from '../live_sound';

/** A phone that wakes for every few samples loses its battery to them; speech can wait for a frame. */
export const SPEECH: AudioContextOptions = {
  sampleRate: SPEECH_RATE,
  latencyHint: FRAME_SAMPLES / SPEECH_RATE,
};
