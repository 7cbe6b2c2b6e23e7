import { model } from '../model/model';
import { type JsonObject, objectOf, pickText } from '../text/lenient_json';

/** The room number in a message, "" if there is none. */
export function roomNumberOf(data: JsonObject): string {
  return pickText(data, 'roomNo') || pickText(objectOf(data.room), 'number', 'roomNo');
}

/** Whether a message can belong to the current room. Messages without a room number can, too. */
export function isForCurrentRoom(data: JsonObject): boolean {
  const named = roomNumberOf(data);
  const current = model.room.number.trim();
  return named === '' || current === '' || named === current;
}
