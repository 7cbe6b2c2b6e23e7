import forum from '@material-symbols/svg-400/rounded/forum-fill.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../../i18n/translations';
import { conversations } from '../../../../session/chat/conversations';
import { closeDialogs } from '../../../../ui/dialogs';
import { Icon } from '../../../../ui/icon';
import { navigation } from '../../../../ui/navigation';
import { mayCloseAll } from '../../../../ui/unsaved';
import { LiveStrip } from '../../floating/live_strip';
import styles from './unread_strip.module.css';

/** Says on other screens that somebody has written to the user, and leads there. */
export const UnreadStrip = observer(() => {
  const count = conversations.unreadCount();
  // In the room the bar says it.
  if (count === 0 || navigation.currentRoute === '/RoomChatScr') return null;
  return (
    <LiveStrip label={tr('private_messages')} tone="news">
      <button className={styles.way} onClick={() => void readMessages()} type="button">
        <Icon size={20} src={forum} />
        {tr('private_inbox_unread_count', { count })}
      </button>
    </LiveStrip>
  );
});

async function readMessages(): Promise<void> {
  if (!(await mayCloseAll())) return;
  // Before the room is in sight: what is open there is read then.
  conversations.openUnread();
  closeDialogs();
  navigation.backTo('/RoomChatScr');
}
