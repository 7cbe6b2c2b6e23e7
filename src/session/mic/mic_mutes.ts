import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { timeLeft } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { memory } from '../memory';
import { changeOwnMember } from '../own_member';
import { tellOwnState } from '../requests';
import { roomVoice } from './room_voice';

/** How long the server may still be telling of a change after it has answered it. */
const ECHO_MS = 2000;

interface OwnChanges {
  unanswered: number;
  echoesUntil: number;
}

const ownChanges = memory<RoomState, OwnChanges>(() => ({ unanswered: 0, echoesUntil: 0 }));

/** Brings microphone and list in line with what the user has decided. */
function applyMute(): void {
  const { isOwnMicSilent } = model.room;
  changeOwnMember({ micSelfMuted: isOwnMicSilent });
  roomVoice().setInputMuted(isOwnMicSilent);
}

/** The same, and lets the room see it; false when that may not have worked. */
export async function tellOwnMicMute(): Promise<boolean> {
  const changes = ownChanges(model.room);
  changes.unanswered += 1;
  applyMute();
  const isTold = await tellOwnState('mic_self_mute', model.room.isOwnMicSilent);
  changes.unanswered -= 1;
  changes.echoesUntil = platform.clock.now() + ECHO_MS;
  return isTold;
}

/** Mutes the user's microphone in the room, or opens it, also during a private call. */
export function muteOwnMic(muted: boolean): Promise<boolean> {
  const { room } = model;
  room.isOwnMicMuted = muted;
  setRoomToHear(!muted);
  return tellOwnMicMute();
}

/** Every turn at the mic begins with an open microphone or, during a private call, with a muted one. */
export function forgetOwnMicMute(): void {
  model.room.isOwnMicMuted = false;
  setRoomToHear(false);
  ownChanges(model.room).echoesUntil = platform.clock.now() + ECHO_MS;
  applyMute();
}

function setRoomToHear(isRoomToHear: boolean): void {
  const { room } = model;
  if (room.privateTalk) room.privateTalk = { ...room.privateTalk, isRoomToHear };
}

/** The user talks with this member alone, 0 for nobody: the room doesn't hear it. */
export function followPrivateTalk(peerNameId: number): void {
  const { room } = model;
  // The page may have been loaded anew in the middle of it.
  if (peerNameId === (room.privateTalk?.peerNameId ?? 0)) return;
  const wasSilent = room.isOwnMicSilent;
  room.privateTalk = peerNameId ? { peerNameId, isRoomToHear: false } : null;
  roomVoice().followRoom();
  if (room.isOwnMicSilent !== wasSilent) void tellOwnMicMute();
}

/**
 * Follows what the server says about the user's own mute. While it may still be telling of an
 * earlier state, it is not heard: a late echo must not open a microphone that was just muted.
 */
export function followOwnMicMute(muted: boolean): void {
  const { unanswered, echoesUntil } = ownChanges(model.room);
  if (unanswered > 0 || timeLeft(platform.clock, echoesUntil, ECHO_MS) > 0) return;
  if (muted === model.room.isOwnMicSilent) return;
  model.room.isOwnMicMuted = muted;
  applyMute();
}

/** Mutes the voices of the others and lets the room see it. */
export function muteRoomSound(muted: boolean): void {
  model.room.soundMuted = muted;
  roomVoice().setOutputMuted(muted);
  void tellOwnState(muted ? 'output_mute' : 'output_unmute', muted);
}
