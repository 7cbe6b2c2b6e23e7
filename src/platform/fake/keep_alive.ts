import type { KeepAliveChannel, RoomButtons } from '../keep_alive';

export class FakeKeepAlive implements KeepAliveChannel {
  hasBatterySettings = true;
  showsRoom = true;
  buttons: RoomButtons | null = null;
  readonly calls: { method: string; args: Readonly<Record<string, string | boolean>> }[] = [];
  /** The answer of each method; an Error rejects, and so does a method without an answer. */
  readonly answers = new Map<string, unknown>();

  async call(method: string, args: Readonly<Record<string, string | boolean>> = {}) {
    this.calls.push({ method, args });
    const answer = this.answers.has(method)
      ? this.answers.get(method)
      : new Error(`No answer to ${method} in this test`);
    if (answer instanceof Error) {
      throw answer;
    }
    return answer;
  }

  offerButtons(buttons: RoomButtons): void {
    this.buttons = buttons;
  }
}
