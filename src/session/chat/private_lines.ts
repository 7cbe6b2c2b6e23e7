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
const MOST_REMEMBERED = 500;

/** Takes private lines away. Their messages are no news when they come again. */
export function removePrivateLines(isMeant: (line: PrivateLine) => boolean): void {
  const { room } = model;
  const gone = room.privateLines.rows.filter(isMeant);
  room.privateLines.removeWhere(isMeant);
  const fingerprints = gone.flatMap(
    (line) => (line.kind === 'message' && fingerprintOf(line)) || [],
  );
  room.removedMessages = [...room.removedMessages, ...fingerprints].slice(-MOST_REMEMBERED);
  new Set(gone.map(({ conversationId }) => conversationId)).forEach(retell);
}

/** The list of conversations tells nothing of what is gone. */
function retell(conversationId: number): void {
  const { conversations, privateLines } = model.room;
  const conversation = conversations.rows.find(({ id }) => id === conversationId);
  if (!conversation) return;
  const left = privateLines.rows.filter((line) => line.conversationId === conversationId);
  // The app's own greeting has no time.
  const last = left.findLast(({ time }) => time > 0);
  conversations.change(conversation, {
    preview: last ? previewOf({ media: null, ...last }) : '',
    isUnread: conversation.isUnread && left.some(({ isUnseen }) => isUnseen),
  });
}

/** What a message is recognised by. */
type Recognisable = Pick<PrivateMessage, 'messageId' | 'clientId' | 'body' | 'media'>;

/**
 * What its writer's client has called a message. Where the server doesn't tell that, its number, but only
 * with what it says: a server that was restarted may number messages anew. "" for neither.
 */
export function fingerprintOf(message: Recognisable): string {
  const { messageId, clientId } = message;
  return clientId || messageId === 0 ? clientId : `${messageId} ${sumOf(message)}`;
}

/** Lines never change, and each message that comes is compared with all that are there. */
const sums = new WeakMap<Recognisable, string>();

function sumOf(message: Recognisable): string {
  const sum = sums.get(message) ?? `${checksum(`${message.body} ${message.media?.url}`)}`;
  sums.set(message, sum);
  return sum;
}

/**
 * Whether the message has been here. The server offers it again until it was acknowledged, also over a new
 * connection or to another page. And its writer sends it again when the answer was lost, for which some
 * servers give it another number.
 */
export function hasCome(message: Recognisable): boolean {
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
