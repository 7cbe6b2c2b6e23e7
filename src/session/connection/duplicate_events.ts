import { model } from '../../model/model';
import { firstOf, type JsonObject, textOf } from '../../text/lenient_json';
import { perOwner } from '../per_owner';
import { RecentKeys } from '../recent_keys';
import type { RoomSession } from '../room_session';

/**
 * These events count as repeated only if they have the same event id or sequence number, since several
 * similar ones often follow each other.
 */
const ID_ONLY_EVENTS = new Set(['CALL_EVENT', 'WEBRTC_SIGNAL_EVENT']);

/** Some servers send these messages twice, like those whose names end with "_EVENT". */
const DEDUPLICATED_STATES = new Set(['PRESENCE_STATE', 'ROOM_SETTINGS_UPDATED', 'MIC_STATE']);

/** Handling one of these messages twice does no harm, but missing one would. */
const NEVER_DEDUPLICATED = new Set(['ROOM_ADMIN_EVENT', 'DM_CONTROL_EVENT']);

const isDeduplicated = (op: string) =>
  DEDUPLICATED_STATES.has(op) || (op.endsWith('_EVENT') && !NEVER_DEDUPLICATED.has(op));

const seenKeys = perOwner<RoomSession, RecentKeys<string>>(() => new RecentKeys(700));

/** A key that is the same for each repetition of the event; "" if the event can't be identified. */
function eventKey(op: string, data: JsonObject): string {
  const eventId = textOf(data.eventId);
  if (eventId) return eventId;
  const scope = `${op}:${textOf(data.roomNo ?? model.room.number)}`;
  const seq = textOf(data.seq);
  // Servers that don't number their events send 0 or nothing.
  if (seq && seq !== '0') return `${scope}:${seq}`;
  if (ID_ONLY_EVENTS.has(op)) return '';
  const kind = textOf(firstOf(data, 'type', 'status', 'action', 'kind'));
  const request = textOf(firstOf(data, 'requestId', 'callId'));
  if (request && kind) return `${scope}:${request}:${kind}`;
  const target = textOf(firstOf(data, 'nameId', 'targetNameId'));
  const isRoomEvent = op === 'ROOM_EVENT' || op === 'ROOM_MOD_EVENT';
  const time = textOf(data.ts);
  // Without a timestamp, a repeated event looks the same as another event of the same kind.
  return isRoomEvent && kind && target && time ? `${scope}:${kind}:${target}:${time}` : '';
}

/** Whether the event was already received in this session. */
export function isDuplicateEvent(op: string, data: JsonObject, session: RoomSession): boolean {
  const key = isDeduplicated(op) ? eventKey(op, data) : '';
  return key !== '' && seenKeys(session).isRepeated(key);
}
