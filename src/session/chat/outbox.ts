import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import type { OutgoingMessage } from '../../model/lines';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { platform } from '../../platform/platform';
import { integerOf } from '../../text/lenient';
import { memory } from '../memory';
import { Proofs } from '../proofs';
import { removalWords } from '../removal_words';
import { ask } from '../requests';
import { reachableSession } from '../room_session';
import { bindMessageId, isAwaited, isGivenUp, showDelivery } from './delivery';

/** To whom something is being sent: one message after the other, so that they arrive in their order. */
const busy = memory<RoomState, Set<number>>(() => new Set());

/** How often the server may leave a message without an answer before the next ones go on. */
const MOST_TRIES = 3;
const PROBE_TIMEOUT_MS = 8000;

/** The server tells own messages back, by the client's id. */
const echoes = new Proofs();

let lastClientTime = 0;

export function newClientMessageId(): string {
  lastClientTime = Math.max(lastClientTime + 1, Math.floor(platform.clock.now() * 1000));
  return `dm-${model.ownNameId}-${lastClientTime}`;
}

/** Sends a message whose line is in its conversation already, as soon as there is a connection. */
export function sendPrivateMessage(message: OutgoingMessage): void {
  const { toNameId, clientMsgId } = message;
  if (toNameId <= 0) {
    showDelivery(clientMsgId, { state: 'failed', reason: tr('user_not_available') });
    return;
  }
  const { room } = model;
  room.outbox = [...room.outbox, message];
  void work(toNameId, room);
}

/** The server has told an own message back; false when no line has that client id. */
export function takeEcho(clientMsgId: string, messageId: number): boolean {
  const isBound = bindMessageId(clientMsgId, messageId);
  if (isBound) echoes.prove(clientMsgId, { id: messageId });
  return isBound;
}

/** Sends a message once more that the server has never answered. */
export function sendAgain(clientMsgId: string): void {
  const message = model.room.outbox.find((one) => one.clientMsgId === clientMsgId);
  if (!message || !isGivenUp(clientMsgId)) return;
  takeOut(message, model.room);
  showDelivery(clientMsgId, { state: 'waiting' });
  sendPrivateMessage(message);
}

/** Goes on with what waits: the user is in the room again, or has been removed from it. */
export function sendWaitingMessages(): void {
  const { room } = model;
  for (const { toNameId } of room.outbox) void work(toNameId, room);
}

// The page that went on with them has ended, and may have sent them: if it has left nothing to go on
// with, that is up to the user.
reaction(
  () => model.room.keptBy,
  (keptBy, before) => {
    if (before !== 'another page' || keptBy !== 'nobody') return;
    for (const { clientMsgId } of model.room.outbox) {
      showDelivery(clientMsgId, { state: 'unanswered' });
    }
  },
);

async function work(receiver: number, room: RoomState): Promise<void> {
  if (busy(room).has(receiver)) return;
  busy(room).add(receiver);
  const next = () =>
    room.outbox.find(
      ({ toNameId, clientMsgId }) => toNameId === receiver && !isGivenUp(clientMsgId),
    );
  for (let message = next(); message && model.room === room; message = next()) {
    if (!(await conclude(message))) break;
    // What was given up can be sent again.
    if (!isGivenUp(message.clientMsgId)) takeOut(message, room);
  }
  busy(room).delete(receiver);
}

function takeOut(message: OutgoingMessage, room: RoomState): void {
  room.outbox = room.outbox.filter((other) => other !== message);
}

/**
 * Whether nothing more is to be done for the message. An answer that was lost is asked for again: as
 * often as connections break, but only a few times of a server that is there.
 */
async function conclude(message: OutgoingMessage): Promise<boolean> {
  const { clientMsgId } = message;
  for (let tries = 0; ; ) {
    // Its echo has come in place of the answer, or the user has taken the line away.
    if (!isAwaited(clientMsgId)) return true;
    if (model.room.entry === 'removed') {
      showDelivery(clientMsgId, { state: 'failed', reason: removalWords() });
      return true;
    }
    // A connection that is not in the room yet would have the message refused.
    const session = reachableSession();
    if (session?.joinedRoomNumber !== model.room.number) {
      showDelivery(clientMsgId, { state: 'waiting' });
      return false;
    }
    showDelivery(clientMsgId, { state: 'sending' });
    const outcome = await ask((transport) =>
      echoes.orReply(clientMsgId, transport.dmSend(message)),
    );
    if (outcome.status === 'refused') {
      showDelivery(clientMsgId, { state: 'failed', reason: outcome.reason });
      return true;
    }
    if (outcome.status === 'done') {
      const isBound = bindMessageId(clientMsgId, integerOf(outcome.reply.id));
      if (!isBound) showDelivery(clientMsgId, { state: 'sent' });
      return true;
    }
    if (await session.transport.probeConnection(PROBE_TIMEOUT_MS)) tries += 1;
    if (tries === MOST_TRIES) {
      showDelivery(clientMsgId, { state: 'unanswered' });
      return true;
    }
  }
}
