import {
  newLineKey,
  type PrivateLine,
  type PrivateLocalLine,
  type PrivateMessage,
} from '../../model/lines';
import { model } from '../../model/model';
import { checksum } from '../../text/checksum';
import { previewOf } from './message_content';

/** Enough, since repetitions of a message arrive soon after the first copy. */
const MAX_REMOVED_MESSAGES = 500;

/**
 * Removes private lines, and remembers their messages, so that they don't count as new if they arrive
 * again.
 */
export function removePrivateLines(shouldRemove: (line: PrivateLine) => boolean): void {
  const { room } = model;
  const removed = room.privateLines.rows.filter(shouldRemove);
  room.privateLines.removeWhere(shouldRemove);
  const fingerprints = removed.flatMap(
    (line) => (line.kind === 'message' && fingerprintOf(line)) || [],
  );
  room.removedMessages = [...room.removedMessages, ...fingerprints].slice(-MAX_REMOVED_MESSAGES);
  new Set(removed.map(({ conversationId }) => conversationId)).forEach(updateListEntry);
}

/** Updates the entry in the list of conversations, which must not show anything that was removed. */
function updateListEntry(conversationId: number): void {
  const { conversations, privateLines } = model.room;
  const conversation = conversations.rows.find(({ id }) => id === conversationId);
  if (!conversation) return;
  const remaining = privateLines.rows.filter((line) => line.conversationId === conversationId);
  // Skips the app's greeting, whose time is 0.
  const last = remaining.findLast(({ time }) => time > 0);
  conversations.change(conversation, {
    preview: last ? previewOf({ media: null, ...last }) : '',
    isUnread: conversation.isUnread && remaining.some(({ isUnseen }) => isUnseen),
  });
}

/** The fields by which a message is recognized. */
type IdentifiableMessage = Pick<PrivateMessage, 'messageId' | 'clientId' | 'body' | 'media'>;

/**
 * Identifies a message by its client id. If the server doesn't send that, the server's id and the
 * content are used, since a restarted server may assign the same ids again. Returns "" if there is
 * neither id.
 */
export function fingerprintOf(message: IdentifiableMessage): string {
  const { messageId, clientId } = message;
  return clientId || messageId === 0 ? clientId : `${messageId} ${checksumOf(message)}`;
}

/** Cached, because each incoming message is compared with all lines. Lines never change. */
const messageChecksums = new WeakMap<IdentifiableMessage, string>();

function checksumOf(message: IdentifiableMessage): string {
  const sum =
    messageChecksums.get(message) ?? `${checksum(`${message.body} ${message.media?.url}`)}`;
  messageChecksums.set(message, sum);
  return sum;
}

/**
 * Whether the message was received before. The server sends a message again until it is acknowledged,
 * even over a new connection or to another page. The sender's app also repeats it if the reply was
 * lost, and some servers then assign another id.
 */
export function wasReceived(message: IdentifiableMessage): boolean {
  const { privateLines, removedMessages } = model.room;
  const fingerprint = fingerprintOf(message);
  const isSame = (line: PrivateLine) =>
    line.kind === 'message' && fingerprintOf(line) === fingerprint;
  return (
    fingerprint !== '' && (privateLines.rows.some(isSame) || removedMessages.includes(fingerprint))
  );
}

/** Creates a line that is written by the app, not by a person. */
export function privateLocalLine(conversationId: number, body: string): PrivateLocalLine {
  return { key: newLineKey(), time: 0, kind: 'local', conversationId, isUnseen: false, body };
}
