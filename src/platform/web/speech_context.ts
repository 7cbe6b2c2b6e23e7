import { FRAME_SAMPLES, SPEECH_RATE } from '../live_sound';

/**
 * Audio is processed a whole frame at a time, because speech can tolerate that delay. Smaller steps
 * would wake the phone too often and drain its battery.
 */
export const SPEECH_CONTEXT_OPTIONS: AudioContextOptions = {
  sampleRate: SPEECH_RATE,
  latencyHint: FRAME_SAMPLES / SPEECH_RATE,
};
