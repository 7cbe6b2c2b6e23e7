import { model } from '../model/model';
import { type Data, mapOf, pickText } from '../text/lenient';

/** The room that a message names, "" when none. */
export function payloadRoomNo(data: Data): string {
  return pickText(data, 'roomNo') || pickText(mapOf(data.room), 'number', 'roomNo');
}

/** Whether a message may belong to the current room: one that names no room does. */
export function roomPayloadMatches(data: Data): boolean {
  const roomNo = payloadRoomNo(data);
  const current = model.room.RoomNo.trim();
  return roomNo === '' || current === '' || roomNo === current;
}
