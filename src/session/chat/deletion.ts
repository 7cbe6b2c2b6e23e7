import { isSameNick, type Nickname } from '../../model/nicknames';
import { plainTextLine } from '../../text/plain_text';

export interface MessageIdentity {
  /** The server's id, "" if unknown. */
  readonly id: string;
  readonly html: string;
  /** The sender's nickname, "" if unknown. */
  readonly sender: Nickname;
}

/**
 * Finds the line of a deleted message by its id. If several lines have the id, because a restarted
 * server has reused it, the text decides. If no line has the id, only lines without an id are compared
 * by text, since a line with another id is a different message. If the deletion itself has no id, all
 * lines are compared by text. The newest match counts.
 */
export function findDeletedLine<Line extends object>(
  lines: readonly Line[],
  deleted: MessageIdentity,
  /** Returns null for a line that isn't a message. */
  identify: (line: Line) => MessageIdentity | null,
): Line | undefined {
  const { id, sender } = deleted;
  const text = plainTextLine(deleted.html);
  const hasSameText = (line: Line) => {
    const message = identify(line);
    if (!message || text === '' || plainTextLine(message.html) !== text) return false;
    return sender === '' || isSameNick(message.sender, sender);
  };
  const withSameId = id ? lines.filter((line) => identify(line)?.id === id) : [];
  if (withSameId.length > 0) return withSameId.findLast(hasSameText) ?? withSameId.at(-1);
  return lines.findLast((line) => (id === '' || identify(line)?.id === '') && hasSameText(line));
}
