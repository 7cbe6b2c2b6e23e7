import { model } from '../../model/model';
import { isRegistered } from '../../model/name_ids';
import { normNick } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import type { Person } from '../member_reader';
import { perOwner } from '../per_owner';
import { keyOfPeer, peerOf } from './peers';

/**
 * How many alerts are allowed within `WINDOW_MS`. Calls and other requests no longer count once the
 * user accepts one from the same person; three, because people do call three times in a row. For
 * messages and mentions, the number of different people counts.
 */
const MAX_ALERTS = { call: 3, invitation: 3, camera: 3, knock: 3, message: 10, mention: 10 };
const WINDOW_MS = 5 * 60_000;

type AlertKind = keyof typeof MAX_ALERTS;

interface RecentAlert {
  readonly kind: AlertKind;
  readonly personKey: string;
  /** Whose alerts are counted together with this one. */
  readonly group: string;
  readonly time: number;
}

const recentAlerts = perOwner<RoomState, { alerts: readonly RecentAlert[] }>(() => ({
  alerts: [],
}));

/**
 * Whether somebody who contacts the user may trigger a sound, a vibration or a popup. Without that,
 * the request is still listed. Guests can change their name as they like, so all strangers share
 * one limit. Check the settings first: requests that they answer must not count.
 */
export function allowAlert(kind: AlertKind, person: Person): boolean {
  const personKey = keyOf(person);
  const group = isStranger(person) ? 'strangers' : personKey;
  const recent = recentAlerts(model.room);
  recent.alerts = recent.alerts.filter(({ time }) => timeSince(platform.clock, time) < WINDOW_MS);
  const sameKind = recent.alerts.filter((one) => one.kind === kind && one.group === group);
  // Somebody who has already alerted the user may continue: the user can ignore them.
  const isWriting = kind === 'message' || kind === 'mention';
  if (isWriting && sameKind.some((one) => one.personKey === personKey)) return true;
  if (sameKind.length >= MAX_ALERTS[kind]) return false;
  recent.alerts = [...recent.alerts, { kind, personKey, group, time: platform.clock.now() }];
  return true;
}

/** The user wants contact with this person, whose previous alerts no longer count. */
export function markAsKnown(person: Person): void {
  const { room } = model;
  const recent = recentAlerts(room);
  recent.alerts = recent.alerts.filter(({ personKey }) => personKey !== keyOf(person));
  const known = new Set([...room.knownPeople, keyOf(person), idKeyOf(person)]);
  if (known.size > room.knownPeople.length) room.knownPeople = [...known];
}

/**
 * Whether the user has had contact with a guest of that name, and this may be somebody else, who
 * may even have registered the name. Some servers assign new ids with each connection, so it isn't
 * certain.
 */
export function mayBeNamesake(person: Person): boolean {
  const { knownPeople } = model.room;
  const isNameKnown = knownPeople.includes(normNick(person.nickname));
  return person.nameId > 0 && isNameKnown && !knownPeople.includes(idKeyOf(person));
}

/** Whether the user has had contact with this very person, and not with somebody else of the same name. */
export function isKnownPerson(person: Person): boolean {
  return isKnown(person) && !mayBeNamesake(person);
}

/** A guest with whom the user has had no contact. The same person can return under any number of names. */
export function isStranger(person: Person): boolean {
  return !isRegistered(person.nameId) && !isKnown(person);
}

const keyOf = (person: Person) => keyOfPeer(peerOf(person));
// Nicknames never begin with a space.
const idKeyOf = ({ nameId }: Person) => ` #${nameId}`;
const isKnown = (person: Person) => model.room.knownPeople.includes(keyOf(person));
