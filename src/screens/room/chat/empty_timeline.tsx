/*
 * Fills a chat without lines with an icon, a heading and a hint, worded for either the public or a
 * private chat. The public version also offers a button that opens the inbox.
 */
import forum from '@material-symbols/svg-400/rounded/forum.svg';
import lock from '@material-symbols/svg-400/rounded/lock.svg';
import read from '@material-symbols/svg-400/rounded/mark_chat_read.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { conversations } from '../../../session/chat/conversations';
import { Icon } from '../../../ui/icon';
import styles from './empty_timeline.module.css';

/** Shown in a chat that has no lines yet. */
export const EmptyTimeline = observer(() => {
  // An empty peer nickname means that no private conversation is open.
  const isPrivate = model.room.openPeerNickname !== '';
  return (
    <div className={styles.empty}>
      <Icon size={40} src={isPrivate ? lock : forum} />
      <h2>{tr(isPrivate ? 'private_chat_empty' : 'public_chat_empty')}</h2>
      <p>{tr(isPrivate ? 'private_chat_empty_hint' : 'public_chat_empty_hint')}</p>
      {!isPrivate && (
        <button onClick={() => conversations.openInbox()} type="button">
          <Icon size={18} src={read} />
          {tr('private_inbox_title')}
        </button>
      )}
    </div>
  );
});
