import { model } from '../model/model';
import { type Data, mapOf, pickText } from '../text/lenient';

/** The room that a message names, "" when none. */
export function roomNumberOf(data: Data): string {
  return pickText(data, 'roomNo') || pickText(mapOf(data.room), 'number', 'roomNo');
}

/** Whether a message may belong to the current room: one that names no room does. */
export function isForCurrentRoom(data: Data): boolean {
  const named = roomNumberOf(data);
  const current = model.room.number.trim();
  return named === '' || current === '' || named === current;
}
