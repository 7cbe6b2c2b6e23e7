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

/** What the room is told of one of the user's switches. */
interface Telling {
  unanswered: number;
  echoesUntil: number;
}

const newTelling = (): Telling => ({ unanswered: 0, echoesUntil: 0 });
const tellings = memory<RoomState, Record<'microphone' | 'sound', Telling>>(() => ({
  microphone: newTelling(),
  sound: newTelling(),
}));

/** Lets the room see a switch; false when that may not have worked. */
async function tellSwitch(telling: Telling, action: string, isMuted: boolean): Promise<boolean> {
  telling.unanswered += 1;
  const isTold = await tellOwnState(action, isMuted);
  telling.unanswered -= 1;
  expectEchoes(telling);
  return isTold;
}

function expectEchoes(telling: Telling): void {
  telling.echoesUntil = platform.clock.now() + ECHO_MS;
}

/**
 * Whether the server may still be telling of an earlier state. Then it is not heard: a late echo must not
 * undo what the user has just switched.
 */
function isEcho({ unanswered, echoesUntil }: Telling): boolean {
  return unanswered > 0 || timeLeft(platform.clock, echoesUntil, ECHO_MS) > 0;
}

/** Brings microphone and list in line with what the user has decided. */
function applyMute(): void {
  const { isOwnMicMuted } = model.room;
  changeOwnMember({ micSelfMuted: isOwnMicMuted });
  roomVoice().setInputMuted(isOwnMicMuted);
}

/** The same, and lets the room see it; false when that may not have worked. */
export function tellOwnMicMute(): Promise<boolean> {
  applyMute();
  const { room } = model;
  return tellSwitch(tellings(room).microphone, 'mic_self_mute', room.isOwnMicMuted);
}

/** Mutes the user's microphone in the room, or opens it, also during a private call. */
export function muteOwnMic(muted: boolean): Promise<boolean> {
  model.room.isOwnMicMuted = muted;
  return tellOwnMicMute();
}

/** Every turn at the mic begins with an open microphone or, during a private call, with a muted one. */
export function forgetOwnMicMute(): void {
  model.room.isOwnMicMuted = model.room.calledMember !== 0;
  expectEchoes(tellings(model.room).microphone);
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
  if (room.isOwnMicMuted !== isAlone) void muteOwnMic(isAlone);
}

/** Follows what the server says about the user's own mute. */
export function followOwnMicMute(muted: boolean): void {
  const { room } = model;
  if (isEcho(tellings(room).microphone) || muted === room.isOwnMicMuted) return;
  room.isOwnMicMuted = muted;
  applyMute();
}

/** Mutes the voices of the others and lets the room see it. */
export function muteRoomSound(muted: boolean): void {
  applyRoomSound(muted);
  void tellSwitch(tellings(model.room).sound, muted ? 'output_mute' : 'output_unmute', muted);
}

/** Follows what the server says about that. */
export function followRoomSound(muted: boolean): void {
  if (!isEcho(tellings(model.room).sound)) applyRoomSound(muted);
}

function applyRoomSound(muted: boolean): void {
  model.room.soundMuted = muted;
  changeOwnMember({ outputMuted: muted });
  roomVoice().setOutputMuted(muted);
}
