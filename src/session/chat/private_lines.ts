import type { PrivateLine } from '../../model/lines';
import { model } from '../../model/model';

/** Whoever offers a message again, or sends it again, does so soon. */
const MOST_REMEMBERED = 500;

/** Takes private lines away. Their messages are no news when they come again. */
export function removePrivateLines(isMeant: (line: PrivateLine) => boolean): void {
  const { room } = model;
  const gone = room.privateLines.rows.filter(isMeant);
  room.privateLines.removeWhere(isMeant);
  const names = gone.flatMap((line) =>
    line.kind === 'message' ? [line.messageId ? `${line.messageId}` : '', line.clientId] : [],
  );
  room.removedMessages = [...room.removedMessages, ...names.filter(Boolean)].slice(
    -MOST_REMEMBERED,
  );
}

interface Message {
  /** The server's id, 0 without one. */
  readonly id: number;
  readonly clientId: string;
  readonly isOwn: boolean;
}

/**
 * Whether the message has been here. The server offers it again until it was acknowledged, also over a new
 * connection or to another page. And its writer sends it again when the answer was lost, for which some
 * servers give it another id.
 */
export function hasCome({ id, clientId, isOwn }: Message): boolean {
  const { privateLines, removedMessages } = model.room;
  const isSame = (line: PrivateLine) =>
    line.kind === 'message' &&
    ((id > 0 && line.messageId === id) ||
      (!isOwn && clientId !== '' && line.clientId === clientId));
  return (
    privateLines.rows.some(isSame) ||
    removedMessages.some((name) => name === `${id}` || name === clientId)
  );
}
