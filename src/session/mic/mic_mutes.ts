import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { platform } from '../../platform/platform';
import { memory } from '../memory';
import { ownMember } from '../own_member';
import { repaintMembers } from '../repaint';
import { isDone } from '../requests';
import { connectedSession } from '../room_session';
import { roomVoice } from './room_voice';

/** How long the server may still be telling of a change after it has answered it. */
const ECHO_MS = 2000;

interface OwnChanges {
  unanswered: number;
  echoesUntil: number;
}

const ownChanges = memory<RoomState, OwnChanges>(() => ({ unanswered: 0, echoesUntil: 0 }));

/** Mutes the user's microphone here; false when that failed. */
async function muteHere(muted: boolean): Promise<boolean> {
  model.room.isOwnMicMuted = muted;
  const member = ownMember();
  if (member) member.micSelfMuted = muted;
  repaintMembers();
  return roomVoice().setInputMuted(muted);
}

/** Mutes the user's microphone without telling the server. */
export function muteOwnMicHere(muted: boolean): Promise<boolean> {
  const changes = ownChanges(model.room);
  changes.echoesUntil = platform.clock.now() + ECHO_MS;
  return muteHere(muted);
}

/** Mutes the user's microphone and lets the room see it; false unless both worked. */
export async function muteOwnMic(muted: boolean): Promise<boolean> {
  const { number: roomNo } = model.room;
  const changes = ownChanges(model.room);
  changes.unanswered += 1;
  const here = await muteOwnMicHere(muted);
  const there = await isDone((transport) =>
    transport.roomSelfState({ roomNo, action: 'mic_self_mute', value: muted }),
  );
  changes.unanswered -= 1;
  changes.echoesUntil = platform.clock.now() + ECHO_MS;
  return here && there;
}

/**
 * Follows what the server says about the user's own mute. While it may still be telling of an
 * earlier state, it is not heard: a late echo must not open a microphone that was just muted.
 */
export function followOwnMicMute(muted: boolean): void {
  const { unanswered, echoesUntil } = ownChanges(model.room);
  if (unanswered > 0 || platform.clock.now() < echoesUntil) return;
  if (muted !== model.room.isOwnMicMuted) void muteHere(muted);
}

/** Mutes the voices of the others on this device. */
export function muteRoomSoundHere(muted: boolean): Promise<boolean> {
  return roomVoice().setOutputMuted(muted);
}

/** Mutes the voices of the others and lets the room see it. */
export async function muteRoomSound(muted: boolean): Promise<boolean> {
  const { number: roomNo } = model.room;
  const here = await muteRoomSoundHere(muted);
  if (!connectedSession()) return here;
  const action = muted ? 'output_mute' : 'output_unmute';
  const there = await isDone((transport) =>
    transport.roomSelfState({ roomNo, action, value: muted }),
  );
  return here && there;
}
