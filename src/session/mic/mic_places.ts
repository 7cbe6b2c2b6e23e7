import type { Member } from '../../model/members';
import { TURN_FLAGS } from '../../model/mic';
import { model } from '../../model/model';
import type { Nickname } from '../../model/nicknames';
import {
  firstOf,
  integerOf,
  integerOrNull,
  type JsonObject,
  pickText,
  truthOf,
} from '../../text/lenient_json';
import { readNickname } from '../../text/read_nickname';
import { isOwnMember } from '../own_member';

const SEATS = [0, 1, 2, 3];
/** Of 100: below it is only the noise of a room. */
export const HEARD_LEVEL = 10;

/** Somebody at the mic or in the queue for it. */
interface MicPlace {
  readonly nickname: Nickname;
  readonly isOwn: boolean;
  /** Unless they are not among the members. */
  readonly member: Member | undefined;
}

export interface MicSpeaker extends MicPlace {
  /** Epoch milliseconds; null for an open end, or where the server tells none. */
  readonly endsAt: number | null;
  readonly isOpenEnded: boolean;
  /** Whether the server hears them; never while it doesn't tell. */
  readonly isHeard: boolean;
  /** How loud the server hears them, from 0 to 100. */
  readonly level: number;
  /** For somebody who is not among the members. */
  readonly avatarIcon: string;
}

export interface MicWaiting extends MicPlace {
  /** From 1. */
  readonly position: number;
}

// The user is where their own record has them: what the server has told of them may be older.

/** Whoever speaks, in the server's order. */
export function micSpeakers(): readonly MicSpeaker[] {
  return occupiedPlaces().map(readSpeaker).filter(isStillOnMic);
}

/** Who sits on each of the four seats. */
export function micSeats(): readonly (MicSpeaker | undefined)[] {
  return reportedSeats().map((sitter) => (sitter && isStillOnMic(sitter) ? sitter : undefined));
}

export function micQueue(): readonly MicWaiting[] {
  const { isLeaving } = TURN_FLAGS[model.room.ownTurn.stage];
  return reportedQueue().filter(({ isOwn }) => !(isOwn && isLeaving));
}

/** Where the server has the user. */
export function reportedPlace(): 'speaking' | 'waiting' | 'none' {
  if (occupiedPlaces().some((place) => readPlace(place).isOwn)) return 'speaking';
  return reportedQueue().some(({ isOwn }) => isOwn) ? 'waiting' : 'none';
}

/** Which of the four seats it has given the user, 0 for none. */
export const reportedSeat = () => reportedSeats().findIndex((sitter) => sitter?.isOwn) + 1;

/** When the user's time at the mic is over, null for an open end. */
export const reportedEnd = () =>
  occupiedPlaces()
    .map(readSpeaker)
    .find(({ isOwn }) => isOwn)?.endsAt ?? null;

const isStillOnMic = ({ isOwn }: MicPlace) => !isOwn || model.room.isOnMic;

/** Where the server numbers nobody, its order counts. */
function reportedSeats(): readonly (MicSpeaker | undefined)[] {
  const places = occupiedPlaces();
  const numbers = places.map(seatOf);
  const isNumbered = numbers.some((seat) => seat !== null);
  return SEATS.map((seat) => {
    const place = places[isNumbered ? numbers.indexOf(seat) : seat];
    return place && readSpeaker(place);
  });
}

function reportedQueue(): readonly MicWaiting[] {
  return model.room.micQueue.map((entry, index) => {
    const position = integerOf(firstOf(entry, 'position', 'queue', 'order'));
    return { ...readPlace(entry), position: position > 0 ? position : index + 1 };
  });
}

/** The entries of the mic holders that are somebody. */
function occupiedPlaces(): readonly JsonObject[] {
  return model.room.micHolders.filter((holder) => !truthOf(holder.empty));
}

/** 0 to 3, null for somebody without a seat. */
function seatOf({ idx, slot }: JsonObject): number | null {
  return (
    [integerOrNull(idx) ?? -1, integerOf(slot) - 1].find((seat) => SEATS.includes(seat)) ?? null
  );
}

function readPlace(entry: JsonObject): MicPlace {
  const nameId = integerOf(firstOf(entry, 'nameId', 'id'));
  const nickname = readNickname(pickText(entry, 'nickname', 'name'), nameId);
  const { members } = model.room;
  const member = nameId > 0 ? members.find(nameId) : members.findByNickname(nickname);
  return {
    nickname: nickname || (member?.nickname ?? nickname),
    isOwn: isOwnMember(nameId, nickname),
    member,
  };
}

function readSpeaker(entry: JsonObject): MicSpeaker {
  const seconds = integerOf(firstOf(entry, 'remainingSec', 'remaining', 'secondsLeft'));
  const isOpenEnded = truthOf(entry.unlimited);
  const level = integerOf(firstOf(entry, 'level', 'audioLevel', 'voiceLevel'));
  return {
    ...readPlace(entry),
    endsAt: seconds > 0 && !isOpenEnded ? model.room.micHoldersReportedAt + seconds * 1000 : null,
    isOpenEnded,
    isHeard: truthOf(entry.speaking) || level >= HEARD_LEVEL,
    level: Math.min(Math.max(level, 0), 100),
    avatarIcon: pickText(entry, 'icon', 'imageIndex'),
  };
}
