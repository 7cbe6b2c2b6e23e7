import { runInAction } from 'mobx';
import { model } from '../model/model';
import type { KestroV2Envelope } from '../remote/envelope';
import { textOf } from '../text/lenient';
import { chatHandlers } from './chat';
import { chatControlHandlers } from './chat_control';
import { doorHandlers } from './door';
import { giftHandlers } from './gifts';
import { micStateHandlers } from './mic_state';
import { moderationHandlers } from './moderation';
import { presenceHandlers } from './presence_lists';
import { privateMessageHandlers } from './private_messages';
import { removalHandlers } from './removal';
import { isRepeated } from './repeated_events';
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

/** Hands a message of the server, replies included, to the family that it belongs to. */
export function dispatch({ op, data }: KestroV2Envelope, session: RoomSession): void {
  const handle = HANDLERS.get(op);
  const told = data ?? {};
  if (!handle || !session.isCurrent) return;
  // What was on its way when the user was removed must not bring them back, nor open their mic.
  const isOutside = model.room.entry === 'removed' || !roomPayloadMatches(told);
  if (isOutside && !FOR_ANY_ROOM.has(op)) return;
  if (isRepeated(op, told, session)) return;
  runInAction(() => handle(told, session));
}
