import { model } from '../../model/model';
import { type Data, firstOf, textOf } from '../../text/lenient';
import { memory } from '../memory';
import { RecentKeys } from '../recent_keys';
import type { RoomSession } from '../room_session';

/** These are known by an id or number of the server only: the same kind often comes in a row. */
const STREAMS = new Set(['CALL_EVENT', 'WEBRTC_SIGNAL_EVENT']);

/** Events that a server may send twice. */
const EVENTS = new Set([
  'ROOM_EVENT',
  'PRESENCE_EVENT',
  'PRESENCE_STATE',
  'ROOM_SETTINGS_UPDATED',
  'ROOM_GATE_EVENT',
  'ROOM_MOD_EVENT',
  'USER_WARNING_EVENT',
  'ROOM_SELF_STATE_EVENT',
  'MIC_STATE',
  'CAMERA_WATCH_EVENT',
  'GAME_EVENT',
  'GIFT_EVENT',
  'CHAT_CONTROL_EVENT',
  'INVITE_EVENT',
  ...STREAMS,
]);

const seen = memory<RoomSession, RecentKeys<string>>(() => new RecentKeys(700));

/** What an event is recognised by when it comes again, "" when by nothing. */
function eventKey(op: string, data: Data): string {
  const eventId = textOf(data.eventId);
  if (eventId) return eventId;
  const scope = `${op}:${textOf(data.roomNo ?? model.room.number)}`;
  const seq = textOf(data.seq);
  // Servers that count nothing say 0.
  if (seq && seq !== '0') return `${scope}:${seq}`;
  if (STREAMS.has(op)) return '';
  const kind = textOf(firstOf(data, 'type', 'status', 'action', 'kind'));
  const request = textOf(firstOf(data, 'requestId', 'callId'));
  if (request && kind) return `${scope}:${request}:${kind}`;
  const target = textOf(firstOf(data, 'nameId', 'targetNameId'));
  const isTold = op === 'ROOM_EVENT' || op === 'ROOM_MOD_EVENT';
  const time = textOf(data.ts);
  // Without its time, the same may have happened again.
  return isTold && kind && target && time ? `${scope}:${kind}:${target}:${time}` : '';
}

/** Whether the event came before in this session. */
export function isRepeated(op: string, data: Data, session: RoomSession): boolean {
  const key = EVENTS.has(op) ? eventKey(op, data) : '';
  return key !== '' && seen(session).isRepeated(key);
}
