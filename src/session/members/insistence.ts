import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';
import { isRegistered } from '../../model/people';
import type { RoomState } from '../../model/room_state';
import type { Person } from '../member_reader';
import { memory } from '../memory';
import { RecentKeys } from '../recent_keys';
import { keyOfPeer, peerOf } from './peers';

/** People do call three times in a row. */
const MOST_QUESTIONS = 3;
/** Before some busy owner so many write in a while who haven't written before. */
const MOST_RINGS = 10;
const WINDOW_MS = 5 * 60_000;

const lately = memory<RoomState, RecentKeys<string>>(() => new RecentKeys());

/**
 * Counts that somebody asks the user for an answer, such as by a call. False after several who got no yes of late:
 * the user is left alone. A guest's name costs nothing, so all guests whom they don't know count as one.
 */
export function admitQuestion(person: Person): boolean {
  return admit(countsAlone(person) ? keyOf(person) : 'questions', MOST_QUESTIONS);
}

/**
 * Counts that somebody would ring for the user, such as by a message. False after several other guests of late.
 * Whoever has rung goes on to: the user can ignore them.
 */
export function admitRing(person: Person): boolean {
  const ringing = `ringing ${keyOf(person)}`;
  if (countsAlone(person) || lately(model.room).isRepeated(ringing, WINDOW_MS)) return true;
  if (admit('rings', MOST_RINGS)) return true;
  lately(model.room).forget(ringing);
  return false;
}

/** The user wants to have to do with them. */
export function welcome(person: Person): void {
  const { room } = model;
  forget(countsAlone(person) ? keyOf(person) : 'questions');
  const known = new Set([...room.knownPeople, keyOf(person), bearerKeyOf(person)]);
  if (known.size > room.knownPeople.length) room.knownPeople = [...known];
}

/**
 * Whether the user has had to do with a guest of that name, and this may be somebody else, who may have registered
 * it. After each connection to some servers it is the same: nobody can tell.
 */
export function isNewBearer(person: Person): boolean {
  const { knownPeople } = model.room;
  const isNameKnown = knownPeople.includes(normNick(person.nickname));
  return person.nameId > 0 && isNameKnown && !knownPeople.includes(bearerKeyOf(person));
}

const keyOf = (person: Person) => keyOfPeer(peerOf(person));
// No nickname begins with a blank.
const bearerKeyOf = ({ nameId }: Person) => ` #${nameId}`;
const countsAlone = (person: Person) => isRegistered(person.nameId) || isKnown(person);
const isKnown = (person: Person) => model.room.knownPeople.includes(keyOf(person));

function admit(what: string, most: number): boolean {
  for (let tried = 1; tried <= most; tried++) {
    if (!lately(model.room).isRepeated(`${tried} ${what}`, WINDOW_MS)) return true;
  }
  return false;
}

function forget(what: string): void {
  for (let tried = 1; tried <= MOST_QUESTIONS; tried++) {
    lately(model.room).forget(`${tried} ${what}`);
  }
}
