import { model } from '../../model/model';
import { changeOwnMember } from '../own_member';
import { isEcho, sendOwnState } from '../own_state';
import { changeTurn } from './own_turn';
import { roomVoice } from './room_voice';

/** Mutes the user's microphone in the room, or opens it, also during a private call. */
export function muteOwnMic(muted: boolean): void {
  changeTurn({ type: 'muted', why: muted ? 'by the user' : null });
}

/** Takes over that the server has muted the user. It never opens their microphone: they wouldn't know. */
export function applyServerMicMute(muted: boolean): void {
  if (muted && !model.room.isOwnMicMuted && !isEcho('mic_self_mute')) muteOwnMic(true);
}

/**
 * The user talks with this member alone, 0 for nobody: the room doesn't hear it. Whoever is on the mic then
 * opens it again themselves: who still asks "Are you there?" doesn't ask the room.
 */
export function applyPrivateTalk(nameId: number): void {
  const { room } = model;
  const isStarting = room.calledMember === 0 && nameId !== 0;
  room.calledMember = nameId;
  if (isStarting && !room.isOwnMicMuted) changeTurn({ type: 'muted', why: 'in a call' });
}

/** Mutes the voices of the others and lets the room see it. */
export function muteRoomSound(muted: boolean): void {
  applyRoomSound(muted);
  void sendOwnState('output_mute');
}

/** Takes over what the server says about that. */
export function applyServerSoundMute(muted: boolean): void {
  if (!isEcho('output_mute')) applyRoomSound(muted);
}

function applyRoomSound(muted: boolean): void {
  model.room.soundMuted = muted;
  changeOwnMember({ outputMuted: muted });
  roomVoice().setOutputMuted(muted);
}
