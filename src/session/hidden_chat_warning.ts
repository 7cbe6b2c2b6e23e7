import { personalSettings } from '../settings/personal_settings';
import { showWarning } from '../ui/snack_bars';
import { currentRoomName } from './room_name';
import { seesRoomLines } from './visible_conversation';

/** Tells what the room has done to the user who doesn't see it there, if so: they would go on talking or typing. */
export function warnIfChatHidden(text: string): boolean {
  const isElsewhere = !seesRoomLines() || !personalSettings.showSystemMessages;
  if (isElsewhere) showWarning(text, currentRoomName());
  return isElsewhere;
}
