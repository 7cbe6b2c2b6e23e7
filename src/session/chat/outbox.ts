import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import type { OutgoingMessage, PrivateMessageId } from '../../model/lines';
import { model } from '../../model/model';
import { isRegistered } from '../../model/name_ids';
import type { RoomState } from '../../model/room_state';
import { sleep } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { failureFromReply, type Outcome, retryPolicy } from '../../remote/outcome';
import { isRateLimited, isServerNotReady, type RefusalMessages } from '../../remote/refusal';
import { EventConfirmations } from '../event_confirmations';
import { markAsKnown } from '../members/alert_rate_limit';
import { personOfPeer, reachableIdOf, waitForPeer } from '../members/peers';
import { perOwner } from '../per_owner';
import { removalText } from '../removal_text';
import { sendRequest } from '../requests';
import { type RoomSession, reachableSession } from '../room_session';
import { uniqueTime } from '../unique_time';
import {
  bindMessageId,
  isGivenUp,
  isUnconfirmed,
  isUnsent,
  ownMessage,
  resetForResend,
  updateDelivery,
} from './delivery';
import { updatePeerId } from './guest_identity';
import { readMessageId } from './message_ids';

/**
 * The conversations in which a message is being sent. Messages are sent one at a time, so that they
 * arrive in order.
 */
const sendingConversations = perOwner<RoomState, Set<number>>(() => new Set());

/** How often a message is sent without getting a reply before the app gives up and sends the next one. */
const MAX_UNANSWERED_ATTEMPTS = 3;
const PROBE_TIMEOUT_MS = 8000;
/**
 * Delays before retrying after a temporary rejection, for example because the peer is absent and may
 * soon be back.
 */
const RETRY_DELAYS_MS = [1, 2, 4, 8, 15, 15, 15, 15, 15].map((seconds) => seconds * 1000);

const REFUSAL_MESSAGES: RefusalMessages = {
  byCode: { USER_NOT_FOUND: 'private_peer_away', PEER_REPLACED: 'private_peer_anew' },
};

/** The server sends the user's own messages back with their client id, which counts as the reply. */
const echoConfirmations = new EventConfirmations();

export function newClientMessageId(): string {
  return `dm-${model.ownNameId}-${uniqueTime()}`;
}

/** Sends a message as soon as there is a connection. Its line must already be in the conversation. */
export function sendPrivateMessage(message: OutgoingMessage): void {
  const { room } = model;
  const peer = conversationOf(message);
  const peerNameId = peer && (reachableIdOf(peer) || peer.peerNameId);
  room.outbox = [...room.outbox, { ...message, peerNameId }];
  if (peer) markAsKnown(personOfPeer(peer));
  void sendNextMessages(conversationIdOf(message), room);
}

/**
 * Handles one of the user's messages that the server has sent back. Returns false if it has no line yet,
 * for example because the user wrote it on another device.
 */
export function applyEcho(clientMsgId: string, messageId: PrivateMessageId): boolean {
  const isBound = bindMessageId(clientMsgId, messageId);
  if (isBound) echoConfirmations.eventReceived(clientMsgId, { id: messageId });
  return isBound;
}

/** Returns the message if the app has given up on it, but the user can still send it again. */
export function givenUpMessage(clientMsgId: string): OutgoingMessage | undefined {
  const isOffered = !removalText() && isGivenUp(ownMessage(clientMsgId));
  return isOffered ? model.room.outbox.find((one) => one.clientMsgId === clientMsgId) : undefined;
}

/** Sends a message again that the app has given up on. */
export function resendMessage(clientMsgId: string): void {
  const message = givenUpMessage(clientMsgId);
  if (!message) return;
  const { room } = model;
  room.outbox = room.outbox.filter((other) => other !== message);
  const next = hasNoServerId(message) ? clientMsgId : newClientMessageId();
  resetForResend(clientMsgId, next);
  sendPrivateMessage({ ...message, clientMsgId: next });
}

/**
 * Continues with the waiting messages when the user is back in the room. If the user can't return to
 * it, the messages fail.
 */
export function sendWaitingMessages(): void {
  const { room } = model;
  for (const message of room.outbox) void sendNextMessages(conversationIdOf(message), room);
}

/**
 * Another page may have taken over the unsent messages, and ended without saving its data. It is then
 * unknown whether they were sent, so the user decides whether to send them again.
 */
export function followOtherPage(): void {
  reaction(
    () => model.room.activePage,
    (activePage, before) => {
      if (before !== 'another page' || activePage !== 'nobody') return;
      for (const message of model.room.outbox.filter(isWaiting)) {
        updateDelivery(message.clientMsgId, { state: 'unanswered' });
      }
    },
  );
}

const lineOf = ({ clientMsgId }: OutgoingMessage) => ownMessage(clientMsgId);
const conversationOf = (message: OutgoingMessage) =>
  model.room.conversations.rows.find(({ id }) => id === conversationIdOf(message));
/** Returns 0 for a message whose line the user has deleted. */
const conversationIdOf = (message: OutgoingMessage) => lineOf(message)?.conversationId ?? 0;
const isWaiting = (message: OutgoingMessage) => isUnsent(lineOf(message));
/** Whether the message has a line, but no id from the server yet. */
const hasNoServerId = (message: OutgoingMessage) => lineOf(message)?.messageId === 0;
/** Whether the message may still be sent, either automatically or when the user asks for it. */
const canStillBeSent = (message: OutgoingMessage) =>
  [isUnsent, isGivenUp, isUnconfirmed].some((check) => check(lineOf(message)));

async function sendNextMessages(conversationId: number, room: RoomState): Promise<void> {
  if (sendingConversations(room).has(conversationId)) return;
  sendingConversations(room).add(conversationId);
  const isNext = (one: OutgoingMessage) =>
    conversationIdOf(one) === conversationId && isWaiting(one);
  for (let message = room.outbox.find(isNext); message; message = room.outbox.find(isNext)) {
    const isSettled = await sendUntilSettled(message);
    if (!isSettled || model.room !== room) break;
    room.outbox = room.outbox.filter(canStillBeSent);
  }
  sendingConversations(room).delete(conversationId);
}

/**
 * Sends the message if the peer is certainly still the same person. A guest who has reconnected can't
 * be distinguished from somebody else who took their name, so the user decides.
 */
async function send(message: OutgoingMessage, session: RoomSession): Promise<Outcome> {
  const peer = conversationOf(message);
  // Doesn't wait if the member list is already known, or messages to absent people would briefly be
  // shown as being sent.
  if (peer && !session.hasMemberList) await waitForPeer(peer, session);
  // The user may have deleted the line in the meantime.
  if (!session.isCurrent || !hasNoServerId(message)) return { status: 'notConnected' };
  const toNameId = peer ? reachableIdOf(peer) : 0;
  if (!peer || toNameId === 0)
    return failureFromReply({ code: 'USER_NOT_FOUND' }, REFUSAL_MESSAGES);
  updatePeerId(peer, toNameId);
  const isSamePerson = isRegistered(toNameId) || toNameId === message.peerNameId;
  if (!isSamePerson) return failureFromReply({ code: 'PEER_REPLACED' }, REFUSAL_MESSAGES);
  const request = { ...message, toNameId };
  return sendRequest(
    (transport) => echoConfirmations.replyOrEvent(message.clientMsgId, transport.dmSend(request)),
    REFUSAL_MESSAGES,
  );
}

/**
 * The reason shown for a message that is sent again automatically. It must not ask the user to try
 * again, or they would send it twice.
 */
function heldReason({ code, reason }: { readonly code: string; readonly reason: string }) {
  if (isServerNotReady(code)) return tr('room_servers_awaited');
  return isRateLimited(code) ? tr('message_too_fast') : reason;
}

/**
 * Sends the message until its status is final. Returns false if it has to wait for a connection. If the
 * reply is lost, the message is sent again: always after a lost connection, but only a few times if the
 * server still responds.
 */
async function sendUntilSettled(message: OutgoingMessage): Promise<boolean> {
  const { clientMsgId } = message;
  const delays = [...RETRY_DELAYS_MS];
  const mayRetry = retryPolicy();
  for (let unansweredAttempts = 0; ; ) {
    // The message's echo has arrived instead of the reply, or the user has deleted the line.
    if (!hasNoServerId(message)) return true;
    const removal = removalText();
    if (removal) {
      updateDelivery(clientMsgId, { state: 'failed', reason: removal });
      return true;
    }
    // The server rejects messages until the connection has joined the room.
    const session = reachableSession();
    if (session?.joinedRoomNumber !== model.room.number) {
      updateDelivery(clientMsgId, { state: 'waiting' });
      return false;
    }
    if (delays.length === RETRY_DELAYS_MS.length) updateDelivery(clientMsgId, { state: 'sending' });
    const outcome = await send(message, session);
    if (outcome.status === 'refused') {
      const delay = mayRetry(outcome) && delays.shift();
      if (!delay) {
        updateDelivery(clientMsgId, { state: 'failed', reason: outcome.reason });
        return true;
      }
      updateDelivery(clientMsgId, { state: 'held', reason: heldReason(outcome) });
      await sleep(platform.clock, delay);
      continue;
    }
    if (outcome.status === 'done') {
      const isBound = bindMessageId(clientMsgId, readMessageId(outcome.reply.id));
      if (!isBound) updateDelivery(clientMsgId, { state: 'sent' });
      return true;
    }
    if (await session.transport.probeConnection(PROBE_TIMEOUT_MS)) unansweredAttempts += 1;
    if (unansweredAttempts === MAX_UNANSWERED_ATTEMPTS) {
      updateDelivery(clientMsgId, { state: 'unanswered' });
      return true;
    }
  }
}
