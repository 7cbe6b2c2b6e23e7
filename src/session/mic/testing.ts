import type { MicMute, SpeakingTurn } from '../../model/mic';
import { platform } from '../../platform/platform';
import { changeTurn } from './own_turn';
import type { RoomVoice } from './room_voice';

/** Requests the mic for the user, so that they aren't muted when they get it. */
export const wantMic = () => changeTurn({ type: 'asked' });

/** The turn of a user who was on the mic until the connection was lost. */
export function lostTurn(muted: MicMute | null = null): SpeakingTurn {
  const at = platform.clock.now();
  const place = { at, seat: 0, connection: '', endsAt: null };
  return { stage: 'speaking', muted, doubtfulUntil: 0, ...place };
}

/** A microphone that opens and closes immediately, and that nobody hears. */
export class FakeVoice implements RoomVoice {
  capturing = false;
  unheard: RoomVoice['unheard'] = null;
  inputLevel = 0;
  inputMuted = false;
  outputMuted = false;

  linkLevelOf(): number {
    return 0;
  }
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
  updateParticipants(): void {}
  receive(): void {}
}
