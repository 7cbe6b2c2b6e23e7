/*
 * Lists the private conversations as buttons that open them, each with a second button that closes
 * it. The first row is always the public chat, even when there are no conversations and the note
 * about that stands below. Both kinds of row are drawn by Entry, while the conversations kept by
 * the room's controller supply the threads and carry out the closing and the return to the public
 * chat.
 */
import close from '@material-symbols/svg-400/rounded/close.svg';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { tr } from '../../../i18n/translations';
import type { PrivateThread } from '../../../model/lines';
import { model } from '../../../model/model';
import { textMarkup } from '../../../text/markup';
import { ChatMarkup } from '../../../ui/chat_markup';
import { CustomUsicon } from '../../../ui/custom_usicon';
import { Icon } from '../../../ui/icon';
import { useRoom } from '../room_context';
import styles from './users_private_list.module.css';

/** The private conversations, with the way back to the public chat before them. */
export const UsersPrivateList = observer(() => {
  const { conversations } = useRoom();
  const threads = conversations.watched();
  return (
    <section aria-label={tr('private_chats')} className={styles.panel}>
      <ul>
        <li>
          <Entry
            icon="All"
            onPress={() => conversations.goPublic()}
            preview={tr('back_to_public_chat_subtitle')}
            title={tr('back_to_public_chat')}
          />
        </li>
        {threads.map((thread) => (
          <Conversation key={thread.PrvID} thread={thread} />
        ))}
      </ul>
      {threads.length === 0 && <p className={styles.empty}>{tr('private_messages_empty')}</p>}
    </section>
  );
});

/** Rows change in place; the list is drawn anew with them, so this must not be memoised. */
function Conversation({ thread }: { readonly thread: PrivateThread }) {
  // Nothing read here is tracked, as this is no observer; the open and unread marks are renewed
  // when UsersPrivateList draws. Wrapping it in observer would also memoise it, and a thread
  // changed in place would then look unchanged.
  const ctrl = useRoom();
  // The open conversation is recognised by its id, but opening, closing and the unread check go by
  // the peer's name.
  const { PrvName: peer, PrvIcon: icon, PrvDeck: preview, PrvID: id } = thread;
  return (
    <li>
      <Entry
        icon={icon}
        isOpen={id === model.room.PrvOpenId}
        isUnread={ctrl.conversations.hasUnreadPrivateWith(peer)}
        onPress={() => ctrl.OpenPrvt(peer, icon)}
        preview={<ChatMarkup markup={textMarkup(preview)} smileSize={15} />}
        title={peer}
      />
      <button
        aria-label={`${tr('close_private_session')}: ${peer}`}
        className={styles.close}
        onClick={() => ctrl.conversations.closePrivateByName(peer)}
        title={tr('close_private_session')}
        type="button"
      >
        <Icon size={20} src={close} />
      </button>
    </li>
  );
}

interface EntryProps {
  readonly icon: string;
  readonly title: string;
  /**
   * Plain text for the public chat, drawn markup for a conversation.
   */
  readonly preview: ReactNode;
  readonly onPress: () => void;
  /**
   * Left out for the public chat, which then gets no aria-current at all, whereas a closed
   * conversation gets "false".
   */
  readonly isOpen?: boolean;
  readonly isUnread?: boolean;
}

/**
 * The whole entry is one button, so the button that closes a conversation has to stand beside it:
 * buttons cannot be nested.
 */
function Entry({ icon, title, preview, onPress, isOpen, isUnread }: EntryProps) {
  return (
    <button
      aria-current={isOpen}
      className={`${styles.entry} ${isUnread ? styles.unread : ''}`}
      onClick={onPress}
      type="button"
    >
      <span className={styles.face}>
        <CustomUsicon code={icon} fit="contain" height={38} width={38} />
        {isUnread && (
          <span aria-label={tr('private_unread_badge')} className={styles.dot} role="img" />
        )}
      </span>
      <span className={styles.text}>
        <bdi className={styles.title}>{title}</bdi>
        <span className={styles.preview}>{preview}</span>
      </span>
    </button>
  );
}
