import { tr } from '../../i18n/translations';
import type {
  Delivery,
  MessageNumber,
  PrivateLine,
  PrivateMessage,
  PublicLine,
  PublicMessage,
} from '../../model/lines';
import { model } from '../../model/model';
import { sameNick, shownNick } from '../../model/nicknames';
import { announceToScreenReader } from '../../ui/screen_reader';
import { conversationAtNewest } from '../visible_conversation';
import { isSameNumber } from './message_numbers';

// What becomes of the user's private messages, told in their lines.

/** The line of an own message. */
export function ownMessage(clientId: string): PrivateMessage | undefined {
  return findNewestOwn((line) => line.clientId === clientId);
}

/** The one that the server means by that number. After a restart it may have given it again. */
function ownMessageByServerId(messageId: MessageNumber): PrivateMessage | undefined {
  return findNewestOwn((line) => isSameNumber(line.messageId, messageId));
}

/** Whether the server knows the own message by its number, and no newer one. */
export function isNumbered({ key, messageId }: PrivateMessage): boolean {
  return messageId !== 0 && ownMessageByServerId(messageId)?.key === key;
}

function findNewestOwn(matches: (line: PrivateMessage) => boolean): PrivateMessage | undefined {
  const isMatch = (line: PrivateLine): line is PrivateMessage =>
    line.kind === 'message' && line.delivery !== null && matches(line);
  return model.room.privateLines.rows.findLast(isMatch);
}

function changeLine(line: PrivateMessage, changes: Partial<PrivateMessage>): void {
  const { privateLines } = model.room;
  privateLines.replace(line, { ...line, ...changes });
}

/** The server's echo of a message brings its id; false when there is no line of it. */
export function bindMessageId(clientId: string, messageId: MessageNumber): boolean {
  // Not every server tells back what the client has called it.
  const line = clientId ? ownMessage(clientId) : ownMessageByServerId(messageId);
  if (!line || messageId === 0) return false;
  // What has come back from the server was sent, whatever it looked like before.
  const isDelivered = line.delivery?.state === 'delivered' || line.delivery?.state === 'read';
  changeLine(line, { messageId, delivery: isDelivered ? line.delivery : { state: 'sent' } });
  return true;
}

/** Whether the user wrote it. A private message says so itself: its peer may bear the same nickname. */
export function isOwnMessage(message: PublicMessage | PrivateMessage): boolean {
  return 'delivery' in message
    ? message.delivery !== null
    : sameNick(message.sender, model.ownNickname);
}

function stateOf(line: PublicLine | PrivateLine | undefined): Delivery['state'] | undefined {
  return line && 'delivery' in line ? line.delivery?.state : undefined;
}

/** Whether the line is a message that is still to go out, which it doesn't do without its line. */
export function isUnsent(line: PublicLine | PrivateLine | undefined): boolean {
  const state = stateOf(line);
  return state === 'waiting' || state === 'sending' || state === 'held';
}

/** Whether the message goes out only when the user says so. */
export function isGivenUp(line: PrivateLine | undefined): boolean {
  const state = stateOf(line);
  return state === 'unanswered' || state === 'failed';
}

/** How far a message has come. An echo that came before knows better. That it doesn't go out is news to who wrote it. */
export function showDelivery(clientId: string, delivery: Delivery): void {
  const line = ownMessage(clientId);
  if (line?.messageId !== 0) return;
  const isUnseen =
    isGivenUp({ ...line, delivery }) && line.conversationId !== conversationAtNewest();
  changeLine(line, { delivery, isUnseen });
  const { conversations } = model.room;
  const conversation = conversations.rows.find(({ id }) => id === line.conversationId);
  if (!isUnseen || !conversation || conversation.isUnread) return;
  conversations.change(conversation, { isUnread: true });
  const messageKey = delivery.state === 'failed' ? 'message_not_sent' : 'message_perhaps_not_sent';
  announceToScreenReader(`${shownNick(conversation.peerNickname)}\n${tr(messageKey)}`);
}

/** The peer got these messages, or read them. */
export function markDelivered(ids: readonly MessageNumber[], state: 'delivered' | 'read'): void {
  for (const id of ids) {
    const line = id === 0 ? undefined : ownMessageByServerId(id);
    if (line) changeLine(line, { delivery: { state } });
  }
}

/**
 * Whether the server has taken a message, and nothing shows that the peer has got it: they may be a guest whose
 * connection is lost without its knowing. Back under another id, they never get it.
 */
export function isUnheard(line: PrivateMessage | undefined): boolean {
  if (line?.delivery?.state !== 'sent') return false;
  const { key, conversationId } = line;
  return !model.room.privateLines.rows.some(
    (other) =>
      other.key > key &&
      other.kind === 'message' &&
      other.conversationId === conversationId &&
      other.delivery === null,
  );
}

/** The peer of the conversation is another one to the server than before. */
export function doubtUnheard(conversationId: number): void {
  for (const line of model.room.privateLines.rows) {
    if (line.kind !== 'message' || line.conversationId !== conversationId) continue;
    if (isUnheard(line)) changeLine(line, { delivery: { state: 'unanswered' } });
  }
}

/** What the server has taken for somebody who is gone is another message when it is sent again. */
export function resetForResend(clientId: string, newClientId: string): void {
  const line = ownMessage(clientId);
  if (line)
    changeLine(line, { clientId: newClientId, messageId: 0, delivery: { state: 'waiting' } });
}
