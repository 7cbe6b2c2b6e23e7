import { personalSettings } from '../settings/personal_settings';
import { showWarning } from '../ui/snack_bars';
import { currentRoomName } from './room_name';
import { seesRoomLines } from './visible_conversation';

/**
 * Shows a warning if the user can't see in the chat what has happened to them, and would go on talking or
 * typing. Returns whether a warning was shown.
 */
export function warnIfChatHidden(text: string): boolean {
  const isElsewhere = !seesRoomLines() || !personalSettings.showSystemMessages;
  if (isElsewhere) showWarning(text, currentRoomName());
  return isElsewhere;
}
