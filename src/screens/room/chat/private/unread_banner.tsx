/*
 * Draws a button with the number of unread private messages, which opens the inbox rather than a
 * particular conversation.
 */
import next from '@material-symbols/svg-400/rounded/arrow_forward.svg';
import unread from '@material-symbols/svg-400/rounded/mark_chat_unread-fill.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../../i18n/translations';
import { conversations } from '../../../../session/chat/conversations';
import { Icon } from '../../../../ui/icon';
import styles from './unread_banner.module.css';

/** Shown above the public chat if the user has unread private messages. */
export const UnreadBanner = observer(() => {
  // Read during the render, so that the observer can follow the count and the banner can come and
  // go without any props.
  const count = conversations.unreadCount();
  if (count === 0) return null;
  return (
    <button className={styles.banner} onClick={() => conversations.openInbox()} type="button">
      <Icon size={18} src={unread} />
      <span>{tr('private_inbox_unread_count', { count })}</span>
      <Icon size={18} src={next} />
    </button>
  );
});
