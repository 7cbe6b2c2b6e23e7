import { PUBLIC_ROOM } from '../model/conversations';
import { model } from '../model/model';
import { personalSettings } from '../settings/personal_settings';
import { isDialogOpen } from '../ui/dialogs';
import { navigation } from '../ui/navigation';

/** Whether neither another screen nor a dialog covers the room. */
export function isRoomOnTop(): boolean {
  return navigation.currentRoute === '/RoomChatScr' && !isDialogOpen();
}

/**
 * The conversation on screen, `PUBLIC_ROOM` for the public chat; null while the app is in the
 * background or something covers the conversation.
 */
export function conversationOnScreen(): number | null {
  const { openConversationId, isInboxOpen, isMembersDrawerOpen } = model.room;
  const isChatOpen = !isInboxOpen && !isMembersDrawerOpen;
  return model.isAppInForeground && isRoomOnTop() && isChatOpen ? openConversationId : null;
}

/**
 * Whether this page has the newest lines. It doesn't while another page has the stay. A user who was
 * removed from the room receives no newer lines.
 */
export function hasNewestLines(): boolean {
  const { isActivePage, isRemoved } = model.room;
  return isActivePage || isRemoved;
}

/**
 * The conversation on screen, if its newest lines are visible. New lines in all other conversations count
 * as unread.
 */
export function conversationAtNewestLine(): number | null {
  return hasNewestLines() && !model.room.isReadingOlder ? conversationOnScreen() : null;
}

/**
 * Whether the user sees new lines in the public chat. Without auto-scroll, new lines may be below the
 * visible part.
 */
export function seesRoomLines(): boolean {
  return personalSettings.autoScroll && conversationAtNewestLine() === PUBLIC_ROOM;
}
