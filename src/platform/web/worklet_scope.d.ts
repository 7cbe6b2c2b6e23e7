// The global scope of audio worklets, which is missing in TypeScript's types.

declare abstract class AudioWorkletProcessor {
  readonly port: MessagePort;
  /** Processes a block of audio. Returning false ends the processor. */
  abstract process(inputs: Float32Array[][], outputs: Float32Array[][]): boolean;
}

declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void;

declare const sampleRate: number;
