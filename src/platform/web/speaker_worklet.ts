import { JitterBuffer } from './jitter_buffer';

/** Plays the frames from the message port that it receives. Stops when it receives `null` instead. */
class Speaker extends AudioWorkletProcessor {
  private readonly buffer = new JitterBuffer();
  private isEnded = false;

  constructor() {
    super();
    this.port.onmessage = ({ data: source }: MessageEvent<MessagePort | null>) => {
      this.isEnded = source === null;
      if (source) source.onmessage = ({ data }) => this.receive(data);
    };
  }

  process(_inputs: Float32Array[][], [output]: Float32Array[][]): boolean {
    this.buffer.fill(output![0]!);
    return !this.isEnded;
  }

  private receive(frame: Int16Array | null): void {
    if (frame) this.buffer.push(frame);
    else this.buffer.clear();
  }
}

registerProcessor('speaker', Speaker);
