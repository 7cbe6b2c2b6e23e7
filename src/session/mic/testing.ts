import type { RoomVoice } from './room_voice';

/** A microphone that opens and closes at once, and that nobody hears. */
export class FakeVoice implements RoomVoice {
  capturing = false;
  isInVain = false;
  inputLevel = 0;
  inputMuted = false;
  outputMuted = false;

  async bind(): Promise<void> {}
  async start(): Promise<boolean> {
    this.capturing = true;
    return true;
  }
  async stop(): Promise<void> {
    this.capturing = false;
  }
  setInputMuted(muted: boolean): void {
    this.inputMuted = muted;
  }
  setOutputMuted(muted: boolean): void {
    this.outputMuted = muted;
  }
  applyRoom(): void {}
  receive(): void {}
}
