import { FRAME_SAMPLES, SPEECH_RATE } from '../live_sound';

/** Sends the microphone's samples, in frames, to the message port that it receives. */
class Microphone extends AudioWorkletProcessor {
  private readonly frame = new Int16Array(FRAME_SAMPLES);
  private filled = 0;
  private sum = 0;
  private count = 0;
  private phase = 0;
  private output: MessagePort | null = null;

  constructor() {
    super();
    this.port.onmessage = ({ data }: MessageEvent<MessagePort>) => {
      this.output = data;
    };
  }

  process([input]: Float32Array[][]): boolean {
    for (const sample of input?.[0] ?? []) {
      // If the browser can't record at the sample rate of speech, average several samples.
      this.sum += sample;
      this.count++;
      this.phase += SPEECH_RATE;
      if (this.phase < sampleRate) continue;
      this.phase -= sampleRate;
      this.add(this.sum / this.count);
      this.sum = 0;
      this.count = 0;
    }
    return true;
  }

  private add(sample: number): void {
    this.frame[this.filled++] = Math.max(-1, Math.min(1, sample)) * 32767;
    if (this.filled < FRAME_SAMPLES) return;
    this.output?.postMessage(this.frame);
    this.filled = 0;
  }
}

registerProcessor('microphone', Microphone);
