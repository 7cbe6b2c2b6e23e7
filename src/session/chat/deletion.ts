import { sameNick } from '../../model/nicknames';
import { plainLine } from '../../text/plain_text';

/** What tells one message from another. */
export interface MessageIdentity {
  /** The server's id, "" when unknown. */
  readonly id: string;
  readonly html: string;
  /** The writer's nickname, "" when unknown. */
  readonly sender: string;
}

/**
 * The line of a deleted message. Its id decides: by its words it is then only looked for among lines
 * without one, since the same may have been said again. Of several lines the newest counts.
 */
export function findDeleted<Line extends object>(
  lines: readonly Line[],
  deleted: MessageIdentity,
  /** null for a line that is no message. */
  identify: (line: Line) => MessageIdentity | null,
): Line | undefined {
  const { id, sender } = deleted;
  const byId = id && lines.findLast((line) => identify(line)?.id === id);
  if (byId) return byId;
  const text = plainLine(deleted.html);
  if (text === '') return undefined;
  return lines.findLast((line) => {
    const found = identify(line);
    if (!found || (id !== '' && found.id !== '')) return false;
    const isWriter = sender === '' || sameNick(found.sender, sender);
    return isWriter && plainLine(found.html) === text;
  });
}
