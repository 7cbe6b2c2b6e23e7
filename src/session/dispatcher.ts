import { runInAction } from 'mobx';
import { model } from '../model/model';
import type { KestroV2Envelope } from '../remote/envelope';
import { type Data, firstOf, textOf } from '../text/lenient';
import { chatHandlers } from './chat';
import { chatControlHandlers } from './chat_control';
import { doorHandlers } from './door';
import { giftHandlers } from './gifts';
import { memory } from './memory';
import { micStateHandlers } from './mic_state';
import { moderationHandlers } from './moderation';
import { presenceHandlers } from './presence_lists';
import { privateMessageHandlers } from './private_messages';
import { RecentKeys } from './recent_keys';
import { removalHandlers } from './removal';
import { roomPayloadMatches } from './room_filter';
import { roomHandlers } from './room_messages';
import type { MessageHandler, MessageHandlers, RoomSession } from './room_session';
import { roomSettingsHandlers } from './room_settings';
import { selfHandlers } from './self';
import { selfStateHandlers } from './self_state';
import { refusalWords } from './server_words';
import { typingHandlers } from './typing';
import { warningHandlers } from './warnings';

/** Nothing is shown or changed: whoever made the request hears of its refusal. */
const logRefusal: MessageHandler = (data) => {
  console.debug(`[Kestro V2 ERROR] code=${textOf(data.code)} message=${refusalWords(data)}`);
};

const HANDLERS: ReadonlyMap<string, MessageHandler> = new Map(
  Object.entries({
    ...roomHandlers,
    ...removalHandlers,
    ...presenceHandlers,
    ...selfHandlers,
    ...micStateHandlers,
    ...roomSettingsHandlers,
    ...doorHandlers,
    ...chatHandlers,
    ...chatControlHandlers,
    ...privateMessageHandlers,
    ...typingHandlers,
    ...moderationHandlers,
    ...warningHandlers,
    ...selfStateHandlers,
    ...giftHandlers,
    ERR: logRefusal,
    ERROR: logRefusal,
  } satisfies MessageHandlers),
);

/** These go past the room that they name. */
const FOR_ANY_ROOM = new Set([
  'ROOM_ADMIN_EVENT',
  'PROFILE_UPDATED',
  'CALL_RING',
  'CALL_EVENT',
  'WEBRTC_SIGNAL_EVENT',
  'INVITE_EVENT',
  'GAME_STATE',
  'GAME_CREATE_OK',
  'GAME_JOIN_OK',
  'ERR',
  'ERROR',
]);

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
  const scope = `${op}:${textOf(data.roomNo ?? model.room.RoomNo)}`;
  const seq = textOf(data.seq);
  if (seq) return `${scope}:${seq}`;
  if (STREAMS.has(op)) return '';
  const kind = textOf(firstOf(data, 'type', 'status', 'action', 'kind'));
  const request = textOf(firstOf(data, 'requestId', 'callId'));
  if (request && kind) return `${scope}:${request}:${kind}`;
  const target = textOf(firstOf(data, 'nameId', 'targetNameId'));
  const isTold = op === 'ROOM_EVENT' || op === 'ROOM_MOD_EVENT';
  return isTold && kind && target ? `${scope}:${kind}:${target}:${textOf(data.ts)}` : '';
}

function isRepeated(op: string, data: Data, session: RoomSession): boolean {
  const key = EVENTS.has(op) ? eventKey(op, data) : '';
  return key !== '' && seen(session).isRepeated(key);
}

/** Hands a message of the server, replies included, to the family that it belongs to. */
export function dispatch({ op, data }: KestroV2Envelope, session: RoomSession): void {
  const handle = HANDLERS.get(op);
  const told = data ?? {};
  if (!handle || !session.isCurrent) return;
  if (!FOR_ANY_ROOM.has(op) && !roomPayloadMatches(told)) return;
  if (isRepeated(op, told, session)) return;
  runInAction(() => handle(told, session));
}
