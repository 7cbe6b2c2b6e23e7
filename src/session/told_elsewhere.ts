import { PUBLIC_ROOM } from '../model/conversations';
import { model } from '../model/model';
import { personalSettings } from '../settings/personal_settings';
import { showWarning } from '../ui/snack_bars';
import { conversationInFront } from './in_sight';
import { roomName } from './room_name';

/** Tells what the room has done to the user who doesn't see it there: they would go on talking or typing. */
export function tellElsewhere(text: string): void {
  const isInSight = conversationInFront() === PUBLIC_ROOM && !model.room.isReadingOlder;
  if (!isInSight || !personalSettings.showSystemMessages) showWarning(text, roomName());
}
