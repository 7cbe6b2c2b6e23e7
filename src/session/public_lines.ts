import { newLineKey, type PublicLine } from '../model/lines';
import { model } from '../model/model';
import { platform } from '../platform/platform';
import { repaintChat } from './repaint';

type New<Line> = Line extends unknown ? Omit<Line, 'key' | 'time'> : never;

/** Writes a line at the end of the room's public chat. The record itself becomes the line. */
export function appendPublicLine(line: New<PublicLine>): void {
  // In a busy room, copying it would cost more than reading the message.
  const placed = Object.assign(line, { key: newLineKey(), time: platform.clock.now() });
  model.room.publicLines.append(placed);
  repaintChat();
}
