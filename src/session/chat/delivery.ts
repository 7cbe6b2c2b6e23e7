import type {
  Delivery,
  PrivateLine,
  PrivateMessage,
  PublicLine,
  PublicMessage,
} from '../../model/lines';
import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';

// What becomes of the user's private messages, told in their lines.

function ownMessage(clientId: string): PrivateMessage | undefined {
  const isWanted = (line: PrivateLine): line is PrivateMessage =>
    line.kind === 'message' && line.clientId === clientId;
  return clientId === '' ? undefined : model.room.privateLines.rows.findLast(isWanted);
}

function change(line: PrivateMessage, told: Partial<PrivateMessage>): void {
  const { privateLines } = model.room;
  privateLines.replace(line, { ...line, ...told });
}

/** The server's echo of a message brings its id; false when no line has that client id. */
export function bindMessageId(clientId: string, messageId: number): boolean {
  const line = ownMessage(clientId);
  if (!line || messageId <= 0) return false;
  // What has come back from the server was sent, whatever it looked like before.
  const isSettled = line.delivery?.state === 'delivered' || line.delivery?.state === 'read';
  change(line, { messageId, delivery: isSettled ? line.delivery : { state: 'sent' } });
  return true;
}

/** Whether the server has not been heard of a message that still has its line. */
export function isAwaited(clientId: string): boolean {
  return ownMessage(clientId)?.messageId === 0;
}

/** Whether the server has never answered the message. */
export function isGivenUp(clientId: string): boolean {
  return ownMessage(clientId)?.delivery?.state === 'unanswered';
}

/** Whether the user wrote it. A private message says so itself: its peer may bear the same nickname. */
export function isOwnMessage(message: PublicMessage | PrivateMessage): boolean {
  return 'delivery' in message
    ? message.delivery !== null
    : sameNick(message.sender, model.ownNickname);
}

/** Whether the line is a message that is still to go out, which it doesn't do without its line. */
export function isUnsent(line: PublicLine | PrivateLine): boolean {
  const state = 'delivery' in line ? line.delivery?.state : undefined;
  return state === 'waiting' || state === 'sending';
}

/** How far a message has come. An echo that came before knows better. */
export function showDelivery(clientId: string, delivery: Delivery): void {
  const line = ownMessage(clientId);
  if (line?.messageId === 0) change(line, { delivery });
}

/** The peer got these messages, or read them. */
export function markDelivered(ids: readonly number[], state: 'delivered' | 'read'): void {
  const told = new Set(ids);
  const { privateLines } = model.room;
  privateLines.replaceAll(
    privateLines.rows.map((line) =>
      line.kind === 'message' && line.delivery && told.has(line.messageId)
        ? { ...line, delivery: { state } }
        : line,
    ),
  );
}
