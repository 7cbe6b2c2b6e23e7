import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { platform } from '../../platform/platform';
import { memory } from '../memory';
import { ownMember } from '../own_member';
import { repaintMembers } from '../repaint';
import { tellOwnState } from '../requests';
import { roomVoice } from './room_voice';

/** How long the server may still be telling of a change after it has answered it. */
const ECHO_MS = 2000;

interface OwnChanges {
  unanswered: number;
  echoesUntil: number;
}

const ownChanges = memory<RoomState, OwnChanges>(() => ({ unanswered: 0, echoesUntil: 0 }));

function muteHere(muted: boolean): void {
  model.room.isOwnMicMuted = muted;
  const member = ownMember();
  if (member) member.micSelfMuted = muted;
  roomVoice().setInputMuted(muted);
  repaintMembers();
}

/** Mutes the user's microphone without telling the server. */
export function muteOwnMicHere(muted: boolean): void {
  ownChanges(model.room).echoesUntil = platform.clock.now() + ECHO_MS;
  muteHere(muted);
}

/** Mutes the user's microphone and lets the room see it; false when that may not have worked. */
export async function muteOwnMic(muted: boolean): Promise<boolean> {
  const changes = ownChanges(model.room);
  changes.unanswered += 1;
  muteHere(muted);
  const isTold = await tellOwnState('mic_self_mute', muted);
  changes.unanswered -= 1;
  changes.echoesUntil = platform.clock.now() + ECHO_MS;
  return isTold;
}

/**
 * Follows what the server says about the user's own mute. While it may still be telling of an
 * earlier state, it is not heard: a late echo must not open a microphone that was just muted.
 */
export function followOwnMicMute(muted: boolean): void {
  const { unanswered, echoesUntil } = ownChanges(model.room);
  if (unanswered > 0 || platform.clock.now() < echoesUntil) return;
  if (muted !== model.room.isOwnMicMuted) muteHere(muted);
}

/** Mutes the voices of the others and lets the room see it. */
export function muteRoomSound(muted: boolean): void {
  model.room.soundMuted = muted;
  roomVoice().setOutputMuted(muted);
  void tellOwnState(muted ? 'output_mute' : 'output_unmute', muted);
}
