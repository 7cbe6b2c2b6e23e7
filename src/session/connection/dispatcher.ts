import { runInAction } from 'mobx';
import { model } from '../../model/model';
import type { Envelope } from '../../remote/envelope';
import { refusalCode, refusalText } from '../../remote/refusal';
import { administrationHandlers } from '../administration/administration';
import { callHandlers } from '../calls/calls';
import { signalHandlers } from '../calls/signal_routing';
import { cameraHandlers } from '../cameras/camera_messages';
import { ownCameraHandlers } from '../cameras/own_camera';
import { chatControlHandlers } from '../chat/chat_control';
import { privateMessageHandlers } from '../chat/private_messages';
import { chatHandlers } from '../chat/public_messages';
import { gameHandlers } from '../games/games';
import { invitationHandlers } from '../games/invitations';
import { changeJoinState } from '../join_state_changes';
import { giftHandlers } from '../members/gifts';
import { memberEventHandlers } from '../members/member_events';
import { moderationHandlers } from '../members/moderation';
import { ownStatusHandlers } from '../members/own_status';
import { presenceHandlers } from '../members/presence_lists';
import { typingHandlers } from '../members/typing';
import { warningHandlers } from '../members/warnings';
import { micStateHandlers } from '../mic/mic_state';
import { ownAuthorityHandlers } from '../own_member';
import { doorHandlers } from '../room/door';
import { removalHandlers } from '../room/removal';
import { roomSettingsHandlers } from '../room/room_settings';
import { isForCurrentRoom } from '../room_filter';
import type { MessageHandler, MessageHandlers, RoomSession } from '../room_session';
import { membershipHandlers } from './membership_check';
// They begin with the first message at the latest.
import './model_observers';
import { isDuplicateEvent } from './duplicate_events';
import { roomHandlers } from './room_messages';

/** Whoever made a request hears of its refusal. What ends the session itself was no request. */
const handleErrorReply: MessageHandler = (data) => {
  const code = refusalCode(data);
  if (code === 'SESSION_REPLACED') {
    changeJoinState({ type: 'kept out', reason: { why: 'elsewhere' } });
  }
  console.debug(`[Kestro V2 ERROR] code=${code} message=${refusalText(data)}`);
};

/**
 * A new family of messages is a new file and a line here: others are not heard. Which ones are dropped when they
 * come again, and by what they are recognised, `duplicate_events` says.
 */
const HANDLER_GROUPS: readonly MessageHandlers[] = [
  roomHandlers,
  presenceHandlers,
  memberEventHandlers,
  ownAuthorityHandlers,
  micStateHandlers,
  roomSettingsHandlers,
  doorHandlers,
  chatHandlers,
  chatControlHandlers,
  privateMessageHandlers,
  typingHandlers,
  moderationHandlers,
  removalHandlers,
  warningHandlers,
  ownStatusHandlers,
  giftHandlers,
  administrationHandlers,
  gameHandlers,
  invitationHandlers,
  ownCameraHandlers,
  cameraHandlers,
  callHandlers,
  signalHandlers,
  membershipHandlers,
  { ERR: handleErrorReply, ERROR: handleErrorReply },
];

/** By the name of the message, which may concern several families: each hears it in its turn. */
const HANDLERS = new Map<string, MessageHandler[]>();
for (const [op, handle] of HANDLER_GROUPS.flatMap((family) => Object.entries(family))) {
  HANDLERS.set(op, [...(HANDLERS.get(op) ?? []), handle]);
}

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

/** Hands a message of the server, replies included, to the families that it concerns. */
export function dispatch({ op, rid, data }: Envelope, session: RoomSession): void {
  const handlers = HANDLERS.get(op.endsWith('_ERR') ? 'ERR' : op);
  const payload = data ?? {};
  if (!handlers || !session.isCurrent) return;
  // What was on its way when the user left or was removed must not bring them back, nor open their
  // mic; and a private message that nobody will read stays with the server.
  const { joinState, isRemoved } = model.room;
  const isOutside = joinState.kind === 'leaving' || isRemoved || !isForCurrentRoom(payload);
  if (isOutside && !FOR_ANY_ROOM.has(op)) return;
  if (isDuplicateEvent(op, payload, session)) return;
  runInAction(() => {
    for (const handle of handlers) handle(payload, session, rid !== null);
  });
}
