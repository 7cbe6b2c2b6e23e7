import { model } from '../../model/model';
import { firstOf, type JsonObject, textOf } from '../../text/lenient_json';
import { perOwner } from '../per_owner';
import { RecentKeys } from '../recent_keys';
import type { RoomSession } from '../room_session';

/** These are known by an id or number of the server only: the same kind often comes in a row. */
const ID_ONLY_EVENTS = new Set(['CALL_EVENT', 'WEBRTC_SIGNAL_EVENT']);

/** A server may send these twice, like all that is named an event. */
const DEDUPLICATED_STATES = new Set(['PRESENCE_STATE', 'ROOM_SETTINGS_UPDATED', 'MIC_STATE']);

/** To hear these twice does no harm, to miss one would. */
const NEVER_DEDUPLICATED = new Set(['ROOM_ADMIN_EVENT', 'DM_CONTROL_EVENT']);

const isDeduplicated = (op: string) =>
  DEDUPLICATED_STATES.has(op) || (op.endsWith('_EVENT') && !NEVER_DEDUPLICATED.has(op));

const seenKeys = perOwner<RoomSession, RecentKeys<string>>(() => new RecentKeys(700));

/** What an event is recognised by when it comes again, "" when by nothing. */
function eventKey(op: string, data: JsonObject): string {
  const eventId = textOf(data.eventId);
  if (eventId) return eventId;
  const scope = `${op}:${textOf(data.roomNo ?? model.room.number)}`;
  const seq = textOf(data.seq);
  // Servers that count nothing say 0.
  if (seq && seq !== '0') return `${scope}:${seq}`;
  if (ID_ONLY_EVENTS.has(op)) return '';
  const kind = textOf(firstOf(data, 'type', 'status', 'action', 'kind'));
  const request = textOf(firstOf(data, 'requestId', 'callId'));
  if (request && kind) return `${scope}:${request}:${kind}`;
  const target = textOf(firstOf(data, 'nameId', 'targetNameId'));
  const isRoomEvent = op === 'ROOM_EVENT' || op === 'ROOM_MOD_EVENT';
  const time = textOf(data.ts);
  // Without its time, the same may have happened again.
  return isRoomEvent && kind && target && time ? `${scope}:${kind}:${target}:${time}` : '';
}

/** Whether the event came before in this session. */
export function isDuplicateEvent(op: string, data: JsonObject, session: RoomSession): boolean {
  const key = isDeduplicated(op) ? eventKey(op, data) : '';
  return key !== '' && seenKeys(session).isRepeated(key);
}
