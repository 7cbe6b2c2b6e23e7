import { FRAME_SAMPLES, SPEECH_RATE } from '../live_sound';

/**
 * Processing only a few samples at a time would wake the phone too often and drain its battery. Speech
 * can wait for a whole frame.
 */
export const SPEECH_CONTEXT_OPTIONS: AudioContextOptions = {
  sampleRate: SPEECH_RATE,
  latencyHint: FRAME_SAMPLES / SPEECH_RATE,
};
