import close from '@material-symbols/svg-400/rounded/close.svg';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef } from 'react';
import { tr, withColon } from '../../../i18n/translations';
import type { Conversation } from '../../../model/conversations';
import { lookOf } from '../../../model/look';
import { model } from '../../../model/model';
import { shownNick } from '../../../model/nicknames';
import { conversations, showsUnread } from '../../../session/chat/conversations';
import { personOfPeer } from '../../../session/members/peers';
import { personalSettings } from '../../../settings/personal_settings';
import { textToMarkup } from '../../../text/markup';
import { AvatarIcon } from '../../../ui/avatar_icon';
import { ChatMarkup } from '../../../ui/chat_markup';
import { moveFocusInto } from '../../../ui/focus_management';
import { IconButton } from '../../../ui/icon_button';
import { closeConversation } from '../local_edits';
import styles from './conversation_list.module.css';
import { PeerFace } from './member_face';
import { PersonName } from './person_name';

/**
 * The list of private conversations, below an entry that opens the public chat. Conversations are
 * never reordered, so that none moves just before a tap. Instead, the list opens at the first unread
 * conversation.
 */
export const ConversationList = observer(() => {
  const shownConversations = conversations.all;
  const { pmPolicy } = personalSettings;
  const panel = useRef<HTMLElement>(null);
  useEffect(() => {
    const unread = panel.current?.querySelector(`.${styles.unread}`);
    unread?.scrollIntoView({ block: 'center' });
    return moveFocusInto(panel.current!);
  }, []);
  return (
    <section aria-label={tr('private_chats')} className={styles.panel} ref={panel} tabIndex={-1}>
      {pmPolicy !== 'all' && (
        <p className={styles.policy}>
          {tr(pmPolicy === 'none' ? 'pm_reject_all_subtitle' : 'pm_staff_only')}
        </p>
      )}
      <ul>
        <li>
          <Entry
            face={<AvatarIcon code="All" fit="contain" height={38} width={38} />}
            onPress={() => conversations.openPublicChat()}
            preview={tr('back_to_public_chat_subtitle')}
            title={tr('back_to_public_chat')}
          />
        </li>
        {shownConversations.map((conversation) => (
          <ConversationItem conversation={conversation} key={conversation.id} />
        ))}
      </ul>
      {shownConversations.length === 0 && (
        <p className={styles.empty}>{tr('private_messages_empty')}</p>
      )}
    </section>
  );
});

/**
 * Must be neither memoized nor an observer, because conversations are mutated in place. The list
 * re-renders all its entries instead.
 */
function ConversationItem({ conversation }: { readonly conversation: Conversation }) {
  const { id, preview } = conversation;
  const peer = personOfPeer(conversation);
  const row = useRef<HTMLLIElement>(null);
  useEffect(() => {
    const visibilityObserver = new IntersectionObserver(
      (changes) => {
        if (changes.some(({ isIntersecting }) => isIntersecting)) conversations.markSeenInList(id);
      },
      { threshold: 0.5 },
    );
    if (row.current) visibilityObserver.observe(row.current);
    return () => visibilityObserver.disconnect();
  }, [id]);
  return (
    <li ref={row}>
      <Entry
        face={<PeerFace peer={conversation} size={42} />}
        isOpen={id === model.room.openConversationId}
        isUnread={showsUnread(conversation)}
        onPress={() => conversations.open(conversation)}
        preview={<ChatMarkup markup={textToMarkup(preview)} smileSize={15} />}
        title={<PersonName look={lookOf(conversation)} person={peer} />}
      />
      <IconButton
        icon={close}
        label={`${withColon(tr('close_private_session'))} ${shownNick(peer.nickname)}`}
        size={20}
        className={styles.close}
        onClick={() => void closeConversation(conversation)}
        title={tr('close_private_session')}
      />
    </li>
  );
}

interface EntryProps {
  readonly face: ReactNode;
  readonly title: ReactNode;
  readonly preview: ReactNode;
  readonly onPress: () => void;
  readonly isOpen?: boolean;
  readonly isUnread?: boolean;
}

function Entry({ face, title, preview, onPress, isOpen, isUnread }: EntryProps) {
  return (
    <button
      aria-current={isOpen}
      className={`${styles.entry} ${isUnread ? styles.unread : ''}`}
      onClick={onPress}
      type="button"
    >
      <span className={styles.face}>
        {face}
        {isUnread && (
          <span aria-label={tr('private_unread_badge')} className={styles.dot} role="img" />
        )}
      </span>
      <span className={styles.text}>
        <span className={styles.title}>{title}</span>
        <span className={styles.preview}>{preview}</span>
      </span>
    </button>
  );
}
