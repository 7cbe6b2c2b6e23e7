import type { Member } from '../../model/members';
import { TURN_FLAGS } from '../../model/mic';
import { model } from '../../model/model';
import type { Nickname } from '../../model/nicknames';
import { decodeNickname } from '../../text/decode_nickname';
import {
  booleanOf,
  firstOf,
  integerOf,
  integerOrNull,
  type JsonObject,
  pickText,
} from '../../text/lenient_json';
import { isOwnMember } from '../own_member';

const SEATS = [0, 1, 2, 3];
/** The lowest voice level, from 0 to 100, that counts as speech rather than background noise. */
export const HEARD_LEVEL = 10;

/** A person at the mic or in its queue. */
interface MicPlace {
  readonly nickname: Nickname;
  readonly isOwn: boolean;
  /** undefined if the person isn't in the member list. */
  readonly member: Member | undefined;
}

export interface MicSpeaker extends MicPlace {
  /** When the speaking time ends, in epoch milliseconds; null if it is unlimited or unknown. */
  readonly endsAt: number | null;
  readonly isOpenEnded: boolean;
  /** Whether the server reports that the person is speaking; false if it doesn't say. */
  readonly isHeard: boolean;
  /** The speaker's volume as reported by the server, from 0 to 100. */
  readonly level: number;
  /** The avatar to show if the person isn't in the member list. */
  readonly avatarIcon: string;
}

export interface QueuedMember extends MicPlace {
  /** The place in the queue, starting at 1. */
  readonly position: number;
}

// These lists take the user's own place from `ownTurn`, since the server's reports may be older.

/** The speakers, in the server's order. */
export function micSpeakers(): readonly MicSpeaker[] {
  return occupiedPlaces().map(readSpeaker).filter(isStillOnMic);
}

/** The speaker on each of the four seats. */
export function micSeats(): readonly (MicSpeaker | undefined)[] {
  return reportedSeats().map((sitter) => (sitter && isStillOnMic(sitter) ? sitter : undefined));
}

export function micQueue(): readonly QueuedMember[] {
  const { isLeaving } = TURN_FLAGS[model.room.ownTurn.stage];
  return reportedQueue().filter(({ isOwn }) => !(isOwn && isLeaving));
}

/** The user's place at the mic according to the server. */
export function reportedPlace(): 'speaking' | 'waiting' | 'none' {
  if (occupiedPlaces().some((place) => readPlace(place).isOwn)) return 'speaking';
  return reportedQueue().some(({ isOwn }) => isOwn) ? 'waiting' : 'none';
}

/** The seat that the server has given the user, from 1 to 4; 0 for none. */
export const reportedSeat = () => reportedSeats().findIndex((sitter) => sitter?.isOwn) + 1;

/** When the user's time at the mic ends; null if it is unlimited or unknown. */
export const reportedEnd = () =>
  occupiedPlaces()
    .map(readSpeaker)
    .find(({ isOwn }) => isOwn)?.endsAt ?? null;

const isStillOnMic = ({ isOwn }: MicPlace) => !isOwn || model.room.isOnMic;

/** If the server sends no seat numbers, the order of the speakers counts. */
function reportedSeats(): readonly (MicSpeaker | undefined)[] {
  const places = occupiedPlaces();
  const numbers = places.map(seatOf);
  const isNumbered = numbers.some((seat) => seat !== null);
  return SEATS.map((seat) => {
    const place = places[isNumbered ? numbers.indexOf(seat) : seat];
    return place && readSpeaker(place);
  });
}

function reportedQueue(): readonly QueuedMember[] {
  return model.room.micQueue.map((entry, index) => {
    const position = integerOf(firstOf(entry, 'position', 'queue', 'order'));
    return { ...readPlace(entry), position: position > 0 ? position : index + 1 };
  });
}

/** The reported speakers. Entries that only represent empty seats are left out. */
function occupiedPlaces(): readonly JsonObject[] {
  return model.room.micHolders.filter((holder) => !booleanOf(holder.empty));
}

/** The index of the seat, from 0 to 3; null for a speaker without a seat. */
function seatOf({ idx, slot }: JsonObject): number | null {
  return (
    [integerOrNull(idx) ?? -1, integerOf(slot) - 1].find((seat) => SEATS.includes(seat)) ?? null
  );
}

function readPlace(entry: JsonObject): MicPlace {
  const nameId = integerOf(firstOf(entry, 'nameId', 'id'));
  const nickname = decodeNickname(pickText(entry, 'nickname', 'name'), nameId);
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
  const isOpenEnded = booleanOf(entry.unlimited);
  const level = integerOf(firstOf(entry, 'level', 'audioLevel', 'voiceLevel'));
  return {
    ...readPlace(entry),
    endsAt: seconds > 0 && !isOpenEnded ? model.room.micHoldersReportedAt + seconds * 1000 : null,
    isOpenEnded,
    isHeard: booleanOf(entry.speaking) || level >= HEARD_LEVEL,
    level: Math.min(Math.max(level, 0), 100),
    avatarIcon: pickText(entry, 'icon', 'imageIndex'),
  };
}
