import { tr } from '../../i18n/translations';
import type {
  Delivery,
  PrivateLine,
  PrivateMessage,
  PrivateMessageId,
  PublicLine,
  PublicMessage,
} from '../../model/lines';
import { model } from '../../model/model';
import { isSameNick, shownNick } from '../../model/nicknames';
import { announceToScreenReader } from '../../ui/screen_reader';
import { conversationAtNewestLine } from '../visible_conversation';
import { isSameMessageId } from './message_ids';

// The delivery status of the user's private messages, which is stored in their lines.

/** The user's message with that client id. */
export function ownMessage(clientId: string): PrivateMessage | undefined {
  return findNewestOwn((line) => line.clientId === clientId);
}

/**
 * The user's newest message with that id from the server, which may assign the same ids again after
 * a restart.
 */
function ownMessageByServerId(messageId: PrivateMessageId): PrivateMessage | undefined {
  return findNewestOwn((line) => isSameMessageId(line.messageId, messageId));
}

/**
 * Whether the server still knows this message by its id. After a restart, the id may belong to a newer
 * message.
 */
export function isKnownToServer({ key, messageId }: PrivateMessage): boolean {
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

/**
 * Stores the id that the server has assigned to the user's message. Returns false if the message has no
 * line, or if the id is 0.
 */
export function bindMessageId(clientId: string, messageId: PrivateMessageId): boolean {
  // Some servers don't send back the client id.
  const line = clientId ? ownMessage(clientId) : ownMessageByServerId(messageId);
  if (!line || messageId === 0) return false;
  // If the server knows the message, it was sent, whatever its status was before.
  const isDelivered = line.delivery?.state === 'delivered' || line.delivery?.state === 'read';
  changeLine(line, { messageId, delivery: isDelivered ? line.delivery : { state: 'sent' } });
  return true;
}

/**
 * Whether the user wrote the message. Private messages are recognized by their `delivery` field, since
 * the peer may have the same nickname.
 */
export function isOwnMessage(message: PublicMessage | PrivateMessage): boolean {
  return 'delivery' in message
    ? message.delivery !== null
    : isSameNick(message.sender, model.ownNickname);
}

function stateOf(line: PublicLine | PrivateLine | undefined): Delivery['state'] | undefined {
  return line && 'delivery' in line ? line.delivery?.state : undefined;
}

/** Whether the line is a message that still has to be sent. If the line is deleted, the message isn't sent. */
export function isUnsent(line: PublicLine | PrivateLine | undefined): boolean {
  const state = stateOf(line);
  return state === 'waiting' || state === 'sending' || state === 'held';
}

/** Whether the app has stopped trying to send the message. It is sent again only if the user asks for it. */
export function isGivenUp(line: PrivateLine | undefined): boolean {
  const state = stateOf(line);
  return state === 'unanswered' || state === 'failed';
}

/**
 * Updates the status of a message, unless its echo has already arrived. If the message could not be
 * sent, the user is notified.
 */
export function updateDelivery(clientId: string, delivery: Delivery): void {
  const line = ownMessage(clientId);
  if (line?.messageId !== 0) return;
  const isUnseen =
    isGivenUp({ ...line, delivery }) && line.conversationId !== conversationAtNewestLine();
  changeLine(line, { delivery, isUnseen });
  const { conversations } = model.room;
  const conversation = conversations.rows.find(({ id }) => id === line.conversationId);
  if (!isUnseen || !conversation || conversation.isUnread) return;
  conversations.change(conversation, { isUnread: true });
  const messageKey = delivery.state === 'failed' ? 'message_not_sent' : 'message_perhaps_not_sent';
  announceToScreenReader(`${shownNick(conversation.peerNickname)}\n${tr(messageKey)}`);
}

/** Marks messages that the peer has received or read. */
export function markDelivered(ids: readonly PrivateMessageId[], state: 'delivered' | 'read'): void {
  for (const id of ids) {
    const line = id === 0 ? undefined : ownMessageByServerId(id);
    if (line) changeLine(line, { delivery: { state } });
  }
}

/**
 * Whether the server has accepted a message, but nothing shows that the peer has received it. The peer
 * may be a guest whose connection was lost without the server noticing. If they reconnect with another
 * id, they never get the message.
 */
export function isUnconfirmed(line: PrivateMessage | undefined): boolean {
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

/** Marks messages that may be lost, because the peer's id has changed before they were confirmed. */
export function markUnconfirmedUnanswered(conversationId: number): void {
  for (const line of model.room.privateLines.rows) {
    if (line.kind !== 'message' || line.conversationId !== conversationId) continue;
    if (isUnconfirmed(line)) changeLine(line, { delivery: { state: 'unanswered' } });
  }
}

/**
 * Prepares a message to be sent again. If the server has accepted it for a guest who is gone, it needs
 * a new client id, or the server would ignore it as a duplicate.
 */
export function resetForResend(clientId: string, newClientId: string): void {
  const line = ownMessage(clientId);
  if (line)
    changeLine(line, { clientId: newClientId, messageId: 0, delivery: { state: 'waiting' } });
}
