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
 * How many alerts are allowed within `WINDOW_MS`. For messages and mentions, this is the number of
 * different people. For calls and other requests it is three, because people do call three times in a
 * row; they no longer count once the user accepts a request from the same person.
 */
const MAX_ALERTS = {
  call: 3,
  invitation: 3,
  camera: 3,
  knock: 3,
  /** Returns to the room with another entrance effect. */
  entrance: 3,
  message: 10,
  mention: 10,
};
const WINDOW_MS = 5 * 60_000;

type AlertKind = keyof typeof MAX_ALERTS;

interface RecentAlert {
  readonly kind: AlertKind;
  readonly personKey: string;
  /** Alerts of the same group share one limit. */
  readonly group: string;
  readonly time: number;
}

const recentAlerts = perOwner<RoomState, { alerts: readonly RecentAlert[] }>(() => ({
  alerts: [],
}));

/**
 * Whether somebody who contacts the user may trigger a sound, a vibration or a popup. If not, the
 * request is still listed. All strangers share one limit, since guests can change their name at will.
 * Check the settings first: requests that are answered automatically must not count.
 */
export function allowAlert(kind: AlertKind, person: Person): boolean {
  const personKey = keyOf(person);
  const group = isStranger(person) ? 'strangers' : personKey;
  const recent = recentAlerts(model.room);
  recent.alerts = recent.alerts.filter(({ time }) => timeSince(platform.clock, time) < WINDOW_MS);
  const sameKind = recent.alerts.filter((one) => one.kind === kind && one.group === group);
  // Further messages from somebody who has already alerted the user may alert them, too, since the
  // user can ignore this person.
  const isWriting = kind === 'message' || kind === 'mention';
  if (isWriting && sameKind.some((one) => one.personKey === personKey)) return true;
  if (sameKind.length >= MAX_ALERTS[kind]) return false;
  recent.alerts = [...recent.alerts, { kind, personKey, group, time: platform.clock.now() }];
  return true;
}

/** Called when the user wants contact with this person, whose previous alerts then no longer count. */
export function markAsKnown(person: Person): void {
  const { room } = model;
  const recent = recentAlerts(room);
  recent.alerts = recent.alerts.filter(({ personKey }) => personKey !== keyOf(person));
  const known = new Set([...room.knownPeople, keyOf(person), idKeyOf(person)]);
  if (known.size > room.knownPeople.length) room.knownPeople = [...known];
}

/**
 * Whether this may be somebody else who has the name of a guest whom the user knows, and may even have
 * registered it. This isn't certain, since some servers assign new ids with each connection.
 */
export function mayBeNamesake(person: Person): boolean {
  const { knownPeople } = model.room;
  const isNameKnown = knownPeople.includes(normNick(person.nickname));
  return person.nameId > 0 && isNameKnown && !knownPeople.includes(idKeyOf(person));
}

/** Whether the user has had contact with this person, and not only with somebody else of the same name. */
export function isKnownPerson(person: Person): boolean {
  return isKnown(person) && !mayBeNamesake(person);
}

/**
 * Whether this is a guest with whom the user has had no contact. The same person can return under any
 * number of names.
 */
export function isStranger(person: Person): boolean {
  return !isRegistered(person.nameId) && !isKnown(person);
}

const keyOf = (person: Person) => keyOfPeer(peerOf(person));
// Nicknames never begin with a space.
const idKeyOf = ({ nameId }: Person) => ` #${nameId}`;
const isKnown = (person: Person) => model.room.knownPeople.includes(keyOf(person));
