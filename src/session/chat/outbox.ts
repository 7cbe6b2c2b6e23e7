import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { platform } from '../../platform/platform';
import type { Transport } from '../../remote/transport';
import { integerOf } from '../../text/lenient';
import { memory } from '../memory';
import { ask } from '../requests';
import { connectedSession } from '../room_session';
import { bindMessageId, isAwaited, showDelivery } from './delivery';

/** A private message on its way. */
type Outgoing = Parameters<Transport['dmSend']>[0] & {
  /** Of its line, and what the server and the receiver know it by when it comes twice. */
  readonly clientMsgId: string;
};

/** What is to go to one member: one message after the other, so that they arrive in their order. */
interface Queue {
  readonly messages: Outgoing[];
  isBusy: boolean;
}

const queues = memory<RoomState, Map<number, Queue>>(() => new Map());

let lastClientTime = 0;

export function newClientMessageId(): string {
  lastClientTime = Math.max(lastClientTime + 1, Math.floor(platform.clock.now() * 1000));
  return `dm-${model.ownNameId}-${lastClientTime}`;
}

/** Sends a message whose line is in its conversation already, as soon as there is a connection. */
export function sendPrivateMessage(message: Outgoing): void {
  const { toNameId, clientMsgId } = message;
  if (toNameId <= 0) {
    showDelivery(clientMsgId, { state: 'failed', reason: tr('user_not_available') });
    return;
  }
  const all = queues(model.room);
  const queue = all.get(toNameId) ?? { messages: [], isBusy: false };
  all.set(toNameId, queue);
  queue.messages.push(message);
  void work(queue, model.room);
}

/** Goes on with what waits: the user is in the room again, or has been removed from it. */
export function sendWaitingMessages(): void {
  for (const queue of queues(model.room).values()) void work(queue, model.room);
}

async function work(queue: Queue, room: RoomState): Promise<void> {
  if (queue.isBusy) return;
  queue.isBusy = true;
  const { messages } = queue;
  while (messages[0] && model.room === room && (await conclude(messages[0]))) messages.shift();
  queue.isBusy = false;
}

/** Whether nothing more is to be done for the message. An answer that was lost is asked for again. */
async function conclude(message: Outgoing): Promise<boolean> {
  const { clientMsgId } = message;
  for (;;) {
    // Its echo may have come in place of the answer, or the user has taken the line away.
    if (!isAwaited(clientMsgId)) return true;
    if (model.room.entry === 'removed') {
      showDelivery(clientMsgId, { state: 'failed', reason: tr('err_room_kicked') });
      return true;
    }
    // A connection that is not in the room yet would have the message refused.
    if (connectedSession()?.joinedRoomNumber !== model.room.number) {
      showDelivery(clientMsgId, { state: 'waiting' });
      return false;
    }
    showDelivery(clientMsgId, { state: 'sending' });
    const outcome = await ask((transport) => transport.dmSend(message));
    if (outcome.status === 'refused') {
      showDelivery(clientMsgId, { state: 'failed', reason: outcome.reason });
      return true;
    }
    if (outcome.status === 'done') {
      const isBound = bindMessageId(clientMsgId, integerOf(outcome.reply.id));
      if (!isBound) showDelivery(clientMsgId, { state: 'sent' });
      return true;
    }
  }
}
