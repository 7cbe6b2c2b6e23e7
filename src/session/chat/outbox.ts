import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import type { MessageNumber, OutgoingMessage } from '../../model/lines';
import { model } from '../../model/model';
import { isRegistered } from '../../model/people';
import type { RoomState } from '../../model/room_state';
import { sleep } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { type Outcome, refusedBy, retryPolicy } from '../../remote/outcome';
import { isTooFast, isUnready, type RefusalMessages } from '../../remote/refusal';
import { EventConfirmations } from '../event_confirmations';
import { markAsKnown } from '../members/alert_rate_limit';
import { personOfPeer, reachableIdOf, waitForPeer } from '../members/peers';
import { perOwner } from '../per_owner';
import { removalText } from '../removal_text';
import { ask } from '../requests';
import { type RoomSession, reachableSession } from '../room_session';
import {
  bindMessageId,
  isGivenUp,
  isUnheard,
  isUnsent,
  ownMessage,
  resetForResend,
  showDelivery,
} from './delivery';
import { updatePeerId } from './guest_identity';
import { messageNumber } from './message_numbers';

/** In which conversations something is being sent: one message after the other, so that they arrive in their order. */
const sendingConversations = perOwner<RoomState, Set<number>>(() => new Set());

/** How often the server may leave a message without an answer before the next ones go on. */
const MAX_UNANSWERED_ATTEMPTS = 3;
const PROBE_TIMEOUT_MS = 8000;
/** After each refusal that may pass, such as that the peer is not there: they may come back in a moment. */
const RETRY_DELAYS_MS = [1, 2, 4, 8, 15, 15, 15, 15, 15].map((seconds) => seconds * 1000);

const REFUSAL_MESSAGES: RefusalMessages = {
  byCode: { USER_NOT_FOUND: 'private_peer_away', PEER_REPLACED: 'private_peer_anew' },
};

/** The server tells own messages back, by the client's id. */
const echoConfirmations = new EventConfirmations();

let lastClientTime = 0;

export function newClientMessageId(): string {
  lastClientTime = Math.max(lastClientTime + 1, Math.floor(platform.clock.now() * 1000));
  return `dm-${model.ownNameId}-${lastClientTime}`;
}

/** Sends a message whose line is in its conversation already, as soon as there is a connection. */
export function sendPrivateMessage(message: OutgoingMessage): void {
  const { room } = model;
  const peer = conversationOf(message);
  const peerNameId = peer && (reachableIdOf(peer) || peer.peerNameId);
  room.outbox = [...room.outbox, { ...message, peerNameId }];
  if (peer) markAsKnown(personOfPeer(peer));
  void sendNextMessages(conversationIdOf(message), room);
}

/** The server has told an own message back; false when no line has that client id. */
export function takeEcho(clientMsgId: string, messageId: MessageNumber): boolean {
  const isBound = bindMessageId(clientMsgId, messageId);
  if (isBound) echoConfirmations.eventReceived(clientMsgId, { id: messageId });
  return isBound;
}

/** The message, if it goes out only when the user says so. */
export function givenUp(clientMsgId: string): OutgoingMessage | undefined {
  const isOffered = !removalText() && isGivenUp(ownMessage(clientMsgId));
  return isOffered ? model.room.outbox.find((one) => one.clientMsgId === clientMsgId) : undefined;
}

/** Sends a message once more that has been given up. */
export function sendAgain(clientMsgId: string): void {
  const message = givenUp(clientMsgId);
  if (!message) return;
  const { room } = model;
  room.outbox = room.outbox.filter((other) => other !== message);
  const next = hasNoServerId(message) ? clientMsgId : newClientMessageId();
  resetForResend(clientMsgId, next);
  sendPrivateMessage({ ...message, clientMsgId: next });
}

/** Goes on with what waits: the user is in the room again, or out of it for good. */
export function sendWaitingMessages(): void {
  const { room } = model;
  for (const message of room.outbox) void sendNextMessages(conversationIdOf(message), room);
}

/**
 * The page that went on with the messages has ended, and may have sent them: if it has left nothing to go
 * on with, that is up to the user.
 */
export function followOtherPage(): void {
  reaction(
    () => model.room.activePage,
    (activePage, before) => {
      if (before !== 'another page' || activePage !== 'nobody') return;
      for (const message of model.room.outbox.filter(isWaiting)) {
        showDelivery(message.clientMsgId, { state: 'unanswered' });
      }
    },
  );
}

const lineOf = ({ clientMsgId }: OutgoingMessage) => ownMessage(clientMsgId);
const conversationOf = (message: OutgoingMessage) =>
  model.room.conversations.rows.find(({ id }) => id === conversationIdOf(message));
/** 0 for a message whose line the user has taken away. */
const conversationIdOf = (message: OutgoingMessage) => lineOf(message)?.conversationId ?? 0;
const isWaiting = (message: OutgoingMessage) => isUnsent(lineOf(message));
/** Whether the server has not told its number yet. */
const hasNoServerId = (message: OutgoingMessage) => lineOf(message)?.messageId === 0;
/** Whether it may still go out, by itself or by the user's wish. */
const canStillBeSent = (message: OutgoingMessage) =>
  [isUnsent, isGivenUp, isUnheard].some((check) => check(lineOf(message)));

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
 * Sends it to its peer, as long as that is surely the same person. Nothing tells a guest who has come in anew
 * from somebody else who has taken their name: the user decides.
 */
async function send(message: OutgoingMessage, session: RoomSession): Promise<Outcome> {
  const peer = conversationOf(message);
  // Who is known to be away is told with the message: a wait would draw it first as under way.
  if (peer && !session.knowsMembers) await waitForPeer(peer, session);
  // Meanwhile the user may have taken the line away.
  if (!session.isCurrent || !hasNoServerId(message)) return { status: 'notConnected' };
  const toNameId = peer ? reachableIdOf(peer) : 0;
  if (!peer || toNameId === 0) return refusedBy({ code: 'USER_NOT_FOUND' }, REFUSAL_MESSAGES);
  updatePeerId(peer, toNameId);
  const isSamePerson = isRegistered(toNameId) || toNameId === message.peerNameId;
  if (!isSamePerson) return refusedBy({ code: 'PEER_REPLACED' }, REFUSAL_MESSAGES);
  const request = { ...message, toNameId };
  return ask(
    (transport) => echoConfirmations.replyOrEvent(message.clientMsgId, transport.dmSend(request)),
    REFUSAL_MESSAGES,
  );
}

/** What is sent again by itself asks nobody to do so: who did would send it twice. */
function heldReason({ code, reason }: { readonly code: string; readonly reason: string }) {
  if (isUnready(code)) return tr('room_servers_awaited');
  return isTooFast(code) ? tr('message_too_fast') : reason;
}

/**
 * Whether nothing more is to be done for the message. An answer that was lost is asked for again: as
 * often as connections break, but only a few times of a server that is there.
 */
async function sendUntilSettled(message: OutgoingMessage): Promise<boolean> {
  const { clientMsgId } = message;
  const delays = [...RETRY_DELAYS_MS];
  const mayRetry = retryPolicy();
  for (let unansweredAttempts = 0; ; ) {
    // Its echo has come in place of the answer, or the user has taken the line away.
    if (!hasNoServerId(message)) return true;
    const removal = removalText();
    if (removal) {
      showDelivery(clientMsgId, { state: 'failed', reason: removal });
      return true;
    }
    // A connection that is not in the room yet would have the message refused.
    const session = reachableSession();
    if (session?.joinedRoomNumber !== model.room.number) {
      showDelivery(clientMsgId, { state: 'waiting' });
      return false;
    }
    if (delays.length === RETRY_DELAYS_MS.length) showDelivery(clientMsgId, { state: 'sending' });
    const outcome = await send(message, session);
    if (outcome.status === 'refused') {
      const delay = mayRetry(outcome) && delays.shift();
      if (!delay) {
        showDelivery(clientMsgId, { state: 'failed', reason: outcome.reason });
        return true;
      }
      showDelivery(clientMsgId, { state: 'held', reason: heldReason(outcome) });
      await sleep(platform.clock, delay);
      continue;
    }
    if (outcome.status === 'done') {
      const isBound = bindMessageId(clientMsgId, messageNumber(outcome.reply.id));
      if (!isBound) showDelivery(clientMsgId, { state: 'sent' });
      return true;
    }
    if (await session.transport.probeConnection(PROBE_TIMEOUT_MS)) unansweredAttempts += 1;
    if (unansweredAttempts === MAX_UNANSWERED_ATTEMPTS) {
      showDelivery(clientMsgId, { state: 'unanswered' });
      return true;
    }
  }
}
