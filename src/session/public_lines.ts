import { newLineKey, type PublicLine } from '../model/lines';
import { model } from '../model/model';
import { platform } from '../platform/platform';
import { linesOverLimit } from './history_limit';

type New<Line> = Line extends unknown ? Omit<Line, 'key' | 'time'> : never;

export type NewPublicLine = New<PublicLine>;

/** Adds a line at the end of the public chat. The passed object itself is stored, not a copy. */
export function appendPublicLine(line: NewPublicLine): PublicLine {
  const { publicLines } = model.room;
  // In a busy room, copying the object would take longer than reading the message.
  const added = Object.assign(line, { key: newLineKey(), time: platform.clock.now() });
  publicLines.append(added);
  const oldest = linesOverLimit(publicLines, added, () => publicLines.rows);
  if (oldest.length > 0) publicLines.removeFirst(oldest.length);
  return added;
}
