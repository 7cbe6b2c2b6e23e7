import { model } from '../../model/model';
import { changeOwnMember } from '../own_member';
import { expectEchoes, isEcho, tellOwnState } from '../own_state';
import { roomVoice } from './room_voice';

/** Brings microphone and list in line with what the user has decided. */
function applyMute(): void {
  const { isOwnMicMuted } = model.room;
  changeOwnMember({ micSelfMuted: isOwnMicMuted });
  roomVoice().setInputMuted(isOwnMicMuted);
}

/** The same, and lets the room see it. */
export function tellOwnMicMute(): void {
  applyMute();
  void tellOwnState('mic_self_mute');
}

/** Mutes the user's microphone in the room, or opens it, also during a private call. */
export function muteOwnMic(muted: boolean): void {
  model.room.isOwnMicMuted = muted;
  tellOwnMicMute();
}

/** Every turn at the mic begins with an open microphone or, during a private call, with a muted one. */
export function forgetOwnMicMute(): void {
  model.room.isOwnMicMuted = model.room.calledMember !== 0;
  expectEchoes('mic_self_mute');
  applyMute();
}

/**
 * The user talks with this member alone, 0 for nobody: the room doesn't hear it. Whoever is on the mic then
 * opens it again themselves: who still asks "Are you there?" doesn't ask the room.
 */
export function followPrivateTalk(nameId: number): void {
  const { room } = model;
  const [isAlone, wasAlone] = [nameId !== 0, room.calledMember !== 0];
  room.calledMember = nameId;
  roomVoice().followRoom();
  if (isAlone === wasAlone || (wasAlone && room.ownTurn?.isWaiting === false)) return;
  if (room.isOwnMicMuted !== isAlone) muteOwnMic(isAlone);
}

/** Follows what the server says about the user's own mute. */
export function followOwnMicMute(muted: boolean): void {
  const { room } = model;
  if (isEcho('mic_self_mute') || muted === room.isOwnMicMuted) return;
  room.isOwnMicMuted = muted;
  applyMute();
}

/** Mutes the voices of the others and lets the room see it. */
export function muteRoomSound(muted: boolean): void {
  applyRoomSound(muted);
  void tellOwnState('output_mute');
}

/** Follows what the server says about that. */
export function followRoomSound(muted: boolean): void {
  if (!isEcho('output_mute')) applyRoomSound(muted);
}

function applyRoomSound(muted: boolean): void {
  model.room.soundMuted = muted;
  changeOwnMember({ outputMuted: muted });
  roomVoice().setOutputMuted(muted);
}
