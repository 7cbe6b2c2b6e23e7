import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';
import { isRegistered } from '../../model/people';
import type { RoomState } from '../../model/room_state';
import { timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import type { Person } from '../member_reader';
import { perOwner } from '../per_owner';
import { keyOfPeer, peerOf } from './peers';

/** So many questions without a yes are heard in a while, people do call three times in a row; and so many who write. */
const MAX_ALERTS = { call: 3, invitation: 3, camera: 3, knock: 3, message: 10, mention: 10 };
const WINDOW_MS = 5 * 60_000;

type AlertKind = keyof typeof MAX_ALERTS;

interface RecentAlert {
  readonly kind: AlertKind;
  readonly personKey: string;
  /** With whom they are counted. */
  readonly group: string;
  readonly time: number;
}

const recentAlerts = perOwner<RoomState, { alerts: readonly RecentAlert[] }>(() => ({
  alerts: [],
}));

/**
 * Whether somebody who turns to the user may sound, shake the phone or cover the screen. What may not is still there
 * to be found. A guest's name costs nothing, so all whom the user doesn't know are counted together. Whoever asks
 * this has asked the settings before: what they answer doesn't count.
 */
export function allowAlert(kind: AlertKind, person: Person): boolean {
  const personKey = keyOf(person);
  const group = isStranger(person) ? 'strangers' : personKey;
  const recent = recentAlerts(model.room);
  recent.alerts = recent.alerts.filter(({ time }) => timeSince(platform.clock, time) < WINDOW_MS);
  const sameKind = recent.alerts.filter((one) => one.kind === kind && one.group === group);
  // Whoever is heard goes on to be: the user can ignore them.
  const isWriting = kind === 'message' || kind === 'mention';
  if (isWriting && sameKind.some((one) => one.personKey === personKey)) return true;
  if (sameKind.length >= MAX_ALERTS[kind]) return false;
  recent.alerts = [...recent.alerts, { kind, personKey, group, time: platform.clock.now() }];
  return true;
}

/** The user wants to have to do with them: nothing that they have done was too much. */
export function markAsKnown(person: Person): void {
  const { room } = model;
  const recent = recentAlerts(room);
  recent.alerts = recent.alerts.filter(({ personKey }) => personKey !== keyOf(person));
  const known = new Set([...room.knownPeople, keyOf(person), idKeyOf(person)]);
  if (known.size > room.knownPeople.length) room.knownPeople = [...known];
}

/**
 * Whether the user has had to do with a guest of that name, and this may be somebody else, who may have registered
 * it. After each connection to some servers it is the same: nobody can tell.
 */
export function mayBeNamesake(person: Person): boolean {
  const { knownPeople } = model.room;
  const isNameKnown = knownPeople.includes(normNick(person.nickname));
  return person.nameId > 0 && isNameKnown && !knownPeople.includes(idKeyOf(person));
}

/** Whether the user has had to do with that person themselves, and not with somebody else of that name. */
export function isAcquaintance(person: Person): boolean {
  return isKnown(person) && !mayBeNamesake(person);
}

/** A guest with whom the user has had nothing to do: they may come under ever new names. */
export function isStranger(person: Person): boolean {
  return !isRegistered(person.nameId) && !isKnown(person);
}

const keyOf = (person: Person) => keyOfPeer(peerOf(person));
// No nickname begins with a blank.
const idKeyOf = ({ nameId }: Person) => ` #${nameId}`;
const isKnown = (person: Person) => model.room.knownPeople.includes(keyOf(person));
