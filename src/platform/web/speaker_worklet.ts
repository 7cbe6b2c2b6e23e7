import { JitterBuffer } from './jitter_buffer';

/** Plays what comes through the port that it is given, until it is told to end with `null`. */
class Speaker extends AudioWorkletProcessor {
  private readonly buffer = new JitterBuffer();
  private isOver = false;

  constructor() {
    super();
    this.port.onmessage = ({ data: source }: MessageEvent<MessagePort | null>) => {
      this.isOver = source === null;
      if (source) source.onmessage = ({ data }) => this.hear(data);
    };
  }

  process(_inputs: Float32Array[][], [output]: Float32Array[][]): boolean {
    this.buffer.fill(output![0]!);
    return !this.isOver;
  }

  private hear(frame: Int16Array | null): void {
    if (frame) this.buffer.push(frame);
    else this.buffer.clear();
  }
}

registerProcessor('speaker', Speaker);
