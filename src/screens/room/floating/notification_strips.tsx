/*
 * Turns the unread count and the door list into strips outside the room. Both strips share one
 * component, which differs only in its texts and in what it opens, and both lead through the
 * return to the room.
 */
import door from '@material-symbols/svg-400/rounded/door_front.svg';
import forum from '@material-symbols/svg-400/rounded/forum-fill.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { conversations } from '../../../session/chat/conversations';
import { nameWithRole } from '../../../session/members/name_with_role';
import { isStaff } from '../../../session/members/rights';
import { navigation } from '../../../ui/navigation';
import { showDoorQueueSheet } from '../door/door_queue_sheet';
import { goToRoom } from './go_to_room';
import { LiveStrip, StripButton } from './live_strip';

/**
 * Strips on other screens that tell the user about unread private messages and visitors at the door.
 * Tapping a strip opens the conversation or the door requests.
 */
export const NotificationStrips = observer(() => {
  // In the room, the app bar shows the same information.
  if (navigation.currentRoute === '/RoomChatScr') return null;
  const count = conversations.unreadCount();
  // Only the first request is named, however many wait. For users who aren't staff the list is
  // empty, so there is no visitor and no strip.
  const [visitor] = isStaff() ? model.room.doorRequests : [];
  return (
    <>
      {count > 0 && (
        <NewsStrip
          icon={forum}
          isKnown
          label={tr('private_messages')}
          text={tr('private_inbox_unread_count', { count })}
          show={() => conversations.openUnread()}
        />
      )}
      {visitor && (
        <NewsStrip
          icon={door}
          label={tr('door_requests')}
          text={tr('door_asked_for', { name: nameWithRole(visitor) })}
          show={showDoorQueueSheet}
        />
      )}
    </>
  );
});

interface NewsStripProps {
  readonly icon: string;
  readonly isKnown?: boolean;
  readonly label: string;
  readonly text: string;
  readonly show: () => void;
}

/**
 * The action is handed to the return to the room, not run directly. It therefore runs after open
 * dialogs are closed, so the door sheet isn't closed along with them, and is skipped if the user
 * stays with unsaved input.
 */
function NewsStrip({ icon, isKnown = false, label, text, show }: NewsStripProps) {
  return (
    <LiveStrip isKnown={isKnown} label={label} tone="news">
      <StripButton icon={icon} text={text} onTap={() => void goToRoom(show)} />
    </LiveStrip>
  );
}
