import { model } from '../../model/model';
import { changeOwnMember } from '../own_member';
import { isEchoExpected, sendOwnState } from '../own_state';
import { changeTurn } from './own_turn';
import { roomVoice } from './room_voice';

/** Mutes or unmutes the user's microphone in the room, even during a private call. */
export function muteOwnMic(muted: boolean): void {
  changeTurn({ type: 'muted', why: muted ? 'by the user' : null });
}

/**
 * Applies a mute that the server reports. A report never unmutes the microphone, since the user wouldn't
 * notice.
 */
export function applyServerMicMute(muted: boolean): void {
  if (muted && !model.room.isOwnMicMuted && !isEchoExpected('mic_self_mute')) muteOwnMic(true);
}

/**
 * Called with the member whom the user is talking to in a private call, or 0 after the call. A user on the
 * mic is muted, so that the room doesn't hear the call. They stay muted afterwards, since they may still be
 * talking to the other person ("Are you still there?").
 */
export function applyCalledMember(nameId: number): void {
  const { room } = model;
  const isStarting = room.calledMember === 0 && nameId !== 0;
  room.calledMember = nameId;
  if (isStarting && !room.isOwnMicMuted) changeTurn({ type: 'muted', why: 'in a call' });
}

/** Mutes or unmutes the other speakers for the user, and reports this to the room. */
export function muteRoomSound(muted: boolean): void {
  applyRoomSound(muted);
  void sendOwnState('output_mute');
}

/** Applies what the server reports about the sound of the room. */
export function applyServerSoundMute(muted: boolean): void {
  if (!isEchoExpected('output_mute')) applyRoomSound(muted);
}

function applyRoomSound(muted: boolean): void {
  model.room.soundMuted = muted;
  changeOwnMember({ outputMuted: muted });
  roomVoice().setOutputMuted(muted);
}
