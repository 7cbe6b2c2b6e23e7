import { personalSettings } from '../settings/personal_settings';
import { showWarning } from '../ui/snack_bars';
import { seesRoomLines } from './in_sight';
import { roomName } from './room_name';

/** Tells what the room has done to the user who doesn't see it there, if so: they would go on talking or typing. */
export function tellElsewhere(text: string): boolean {
  const isElsewhere = !seesRoomLines() || !personalSettings.showSystemMessages;
  if (isElsewhere) showWarning(text, roomName());
  return isElsewhere;
}
