import { model } from '../model/model';
import { type JsonObject, objectOf, pickText } from '../text/lenient_json';

/** The room that a message names, "" when none. */
export function roomNumberOf(data: JsonObject): string {
  return pickText(data, 'roomNo') || pickText(objectOf(data.room), 'number', 'roomNo');
}

/** Whether a message may belong to the current room: one that names no room does. */
export function isForCurrentRoom(data: JsonObject): boolean {
  const named = roomNumberOf(data);
  const current = model.room.number.trim();
  return named === '' || current === '' || named === current;
}
