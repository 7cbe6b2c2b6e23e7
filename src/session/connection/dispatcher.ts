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
// Imported here so that the observers run before the first message is handled.
import './model_observers';
import { isDuplicateEvent } from './duplicate_events';
import { roomHandlers } from './room_messages';

/** Handles only errors that end the session. All others are handled by the code that sent the request. */
const handleErrorReply: MessageHandler = (data) => {
  const code = refusalCode(data);
  if (code === 'SESSION_REPLACED') {
    changeJoinState({ type: 'kept out', reason: { why: 'elsewhere' } });
  }
  console.debug(`[Kestro V2 ERROR] code=${code} message=${refusalText(data)}`);
};

/**
 * Messages without a handler here are ignored. `duplicate_events` decides which repeated messages are
 * dropped.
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

/** The handlers by message name. If several groups handle a message, they run in the order of the list above. */
const HANDLERS = new Map<string, MessageHandler[]>();
for (const [op, handle] of HANDLER_GROUPS.flatMap((family) => Object.entries(family))) {
  HANDLERS.set(op, [...(HANDLERS.get(op) ?? []), handle]);
}

/** Messages that are handled for any room, and even while the user is leaving. */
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

/** Passes a message from the server, including replies, to its handlers. */
export function dispatch({ op, rid, data }: Envelope, session: RoomSession): void {
  const handlers = HANDLERS.get(op.endsWith('_ERR') ? 'ERR' : op);
  const payload = data ?? {};
  if (!handlers || !session.isCurrent) return;
  // Messages that were in transit when the user left or was removed must not bring them back into the room
  // or open their microphone. Private messages must stay on the server until the user can read them.
  const { joinState, isRemoved } = model.room;
  const isOutside = joinState.kind === 'leaving' || isRemoved || !isForCurrentRoom(payload);
  if (isOutside && !FOR_ANY_ROOM.has(op)) return;
  if (isDuplicateEvent(op, payload, session)) return;
  runInAction(() => {
    for (const handle of handlers) handle(payload, session, rid !== null);
  });
}
