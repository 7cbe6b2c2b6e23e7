import { PUBLIC_ROOM } from '../model/conversations';
import { model } from '../model/model';
import { personalSettings } from '../settings/personal_settings';
import { isDialogOpen } from '../ui/dialogs';
import { navigation } from '../ui/navigation';

/**
 * The conversation that the user has in front of them, PUBLIC_ROOM for the public chat; null while
 * they are away, or something lies over it.
 */
export function conversationOnScreen(): number | null {
  const { openConversationId, isInboxOpen, isMembersDrawerOpen } = model.room;
  const isRoomOnTop = navigation.currentRoute === '/RoomChatScr' && !isDialogOpen();
  const isChatOpen = !isInboxOpen && !isMembersDrawerOpen;
  return model.isAppInForeground && isRoomOnTop && isChatOpen ? openConversationId : null;
}

/** Where another page has the stay, it has newer lines. Who was removed from the room gets no more. */
export function hasNewestLines(): boolean {
  const { isActivePage, isRemoved } = model.room;
  return isActivePage || isRemoved;
}

/** The one whose newest lines they see: only there is what comes, or has come, seen. */
export function conversationAtNewest(): number | null {
  return hasNewestLines() && !model.room.isReadingOlder ? conversationOnScreen() : null;
}

/** Whether they see what comes into the room's chat: without auto-scroll it may come below what is in sight. */
export function seesRoomLines(): boolean {
  return personalSettings.autoScroll && conversationAtNewest() === PUBLIC_ROOM;
}
