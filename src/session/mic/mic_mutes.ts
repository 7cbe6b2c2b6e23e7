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
function tellOwnMicMute(): void {
  applyMute();
  void tellOwnState('mic_self_mute');
}

/** Mutes the user's microphone in the room, or opens it, also during a private call. */
export function muteOwnMic(muted: boolean): void {
  model.room.isOwnMicMuted = muted;
  tellOwnMicMute();
}

/** Whoever asks for the mic anew, or has given it back, isn't muted any more. */
export function forgetOwnMicMute(): void {
  model.room.isOwnMicMuted = false;
  expectEchoes('mic_self_mute');
  applyMute();
}

/**
 * Opens the microphone of whoever is on the mic. A turn that goes on does so as it was; one that begins during
 * a private call, or while the user doesn't look, begins muted: they may not know that the room would hear them.
 */
export function openOwnMic(): void {
  const { room } = model;
  if (roomVoice().capturing) return;
  const isElsewhere = room.calledMember !== 0 || !model.isAppInForeground;
  if (isElsewhere && !room.isOnMic) room.isOwnMicMuted = true;
  // On a bad network it takes long to open; the user can already leave or mute it.
  void roomVoice().start(room.number);
  // The server may still have them muted from an earlier turn.
  tellOwnMicMute();
}

/**
 * The user talks with this member alone, 0 for nobody: the room doesn't hear it. Whoever is on the mic then
 * opens it again themselves: who still asks "Are you there?" doesn't ask the room.
 */
export function applyPrivateTalk(nameId: number): void {
  const { room } = model;
  const [isAlone, wasAlone] = [nameId !== 0, room.calledMember !== 0];
  room.calledMember = nameId;
  roomVoice().applyRoom();
  if (isAlone === wasAlone || (wasAlone && room.isOnMic)) return;
  if (room.isOwnMicMuted !== isAlone) muteOwnMic(isAlone);
}

/** Follows what the server says about the user's own mute. */
export function applyToldMicMute(muted: boolean): void {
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
export function applyToldRoomSound(muted: boolean): void {
  if (!isEcho('output_mute')) applyRoomSound(muted);
}

function applyRoomSound(muted: boolean): void {
  model.room.soundMuted = muted;
  changeOwnMember({ outputMuted: muted });
  roomVoice().setOutputMuted(muted);
}
