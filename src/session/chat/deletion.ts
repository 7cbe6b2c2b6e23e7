import { type Nickname, sameNick } from '../../model/nicknames';
import { plainLine } from '../../text/plain_text';

/** What tells one message from another. */
export interface MessageIdentity {
  /** The server's id, "" when unknown. */
  readonly id: string;
  readonly html: string;
  /** The writer's nickname, "" when unknown. */
  readonly sender: Nickname;
}

/**
 * The line of a deleted message. Its id decides, and its words where a server that was restarted has given the id
 * twice. Without the id they are looked for among lines without one, since the same may have been said again. Of
 * several lines the newest counts.
 */
export function findDeleted<Line extends object>(
  lines: readonly Line[],
  deleted: MessageIdentity,
  /** null for a line that is no message. */
  identify: (line: Line) => MessageIdentity | null,
): Line | undefined {
  const { id, sender } = deleted;
  const text = plainLine(deleted.html);
  const hasSameText = (line: Line) => {
    const message = identify(line);
    if (!message || text === '' || plainLine(message.html) !== text) return false;
    return sender === '' || sameNick(message.sender, sender);
  };
  const withSameId = id ? lines.filter((line) => identify(line)?.id === id) : [];
  if (withSameId.length > 0) return withSameId.findLast(hasSameText) ?? withSameId.at(-1);
  return lines.findLast((line) => (id === '' || identify(line)?.id === '') && hasSameText(line));
}
