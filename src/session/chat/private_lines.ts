import {
  newLineKey,
  type PrivateLine,
  type PrivateLocalLine,
  type PrivateMessage,
} from '../../model/lines';
import { model } from '../../model/model';
import { checksum } from '../../text/checksum';
import { previewOf } from './message_content';

/** Whoever offers a message again, or sends it again, does so soon. */
const MAX_REMOVED_MESSAGES = 500;

/** Takes private lines away. Their messages are no news when they come again. */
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

/** The list of conversations tells nothing of what is gone. */
function updateListEntry(conversationId: number): void {
  const { conversations, privateLines } = model.room;
  const conversation = conversations.rows.find(({ id }) => id === conversationId);
  if (!conversation) return;
  const remaining = privateLines.rows.filter((line) => line.conversationId === conversationId);
  // The app's own greeting has no time.
  const last = remaining.findLast(({ time }) => time > 0);
  conversations.change(conversation, {
    preview: last ? previewOf({ media: null, ...last }) : '',
    isUnread: conversation.isUnread && remaining.some(({ isUnseen }) => isUnseen),
  });
}

/** What a message is recognised by. */
type IdentifiableMessage = Pick<PrivateMessage, 'messageId' | 'clientId' | 'body' | 'media'>;

/**
 * What its writer's client has called a message. Where the server doesn't tell that, its number, but only
 * with what it says: a server that was restarted may number messages anew. "" for neither.
 */
export function fingerprintOf(message: IdentifiableMessage): string {
  const { messageId, clientId } = message;
  return clientId || messageId === 0 ? clientId : `${messageId} ${checksumOf(message)}`;
}

/** Lines never change, and each message that comes is compared with all that are there. */
const messageChecksums = new WeakMap<IdentifiableMessage, string>();

function checksumOf(message: IdentifiableMessage): string {
  const sum =
    messageChecksums.get(message) ?? `${checksum(`${message.body} ${message.media?.url}`)}`;
  messageChecksums.set(message, sum);
  return sum;
}

/**
 * Whether the message has been here. The server offers it again until it was acknowledged, also over a new
 * connection or to another page. And its writer sends it again when the answer was lost, for which some
 * servers give it another number.
 */
export function hasCome(message: IdentifiableMessage): boolean {
  const { privateLines, removedMessages } = model.room;
  const fingerprint = fingerprintOf(message);
  const isSame = (line: PrivateLine) =>
    line.kind === 'message' && fingerprintOf(line) === fingerprint;
  return (
    fingerprint !== '' && (privateLines.rows.some(isSame) || removedMessages.includes(fingerprint))
  );
}

/** A line in which the app itself says something. */
export function privateLocalLine(conversationId: number, body: string): PrivateLocalLine {
  return { key: newLineKey(), time: 0, kind: 'local', conversationId, isUnseen: false, body };
}
