/*
 * Draws a row of tabs, the public chat first and then the private conversations, with the open one
 * marked. `ConversationStrip` reads the model and picks the conversations, `ConversationTab` turns
 * each into the props of `Tab`, and `Tab` does the drawing for both kinds. Opening and closing go
 * back through `conversations` and `closeConversation`, so the tabs hold no state of their own.
 */
import close from '@material-symbols/svg-400/rounded/close.svg';
import groups from '@material-symbols/svg-400/rounded/groups-fill.svg';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef } from 'react';
import { tr } from '../../../../i18n/translations';
import { type Conversation, type Peer, PUBLIC_ROOM } from '../../../../model/conversations';
import { model } from '../../../../model/model';
import { shownNick } from '../../../../model/nicknames';
import { conversations, showsUnread } from '../../../../session/chat/conversations';
import { isIgnored } from '../../../../session/members/ignoring';
import { hasLeft } from '../../../../session/members/peers';
import { Icon } from '../../../../ui/icon';
import { IconButton } from '../../../../ui/icon_button';
import { Name } from '../../../../ui/name';
import { TierBadge } from '../../../../ui/tier_badge';
import { closeConversation } from '../../local_edits';
import { PeerFace } from '../../members/member_face';
import styles from './conversation_strip.module.css';

/**
 * Tabs for the private conversations and the public chat. Conversations with people whom the user
 * ignores appear only in the full list of conversations.
 */
export const ConversationStrip = observer(() => {
  const { openConversationId } = model.room;
  // The open conversation stays even if its peer is ignored, since otherwise no tab would be
  // marked as open.
  const shownConversations = conversations.all.filter(
    ({ id, peerNickname }) => id === openConversationId || !isIgnored(peerNickname),
  );
  // With no private conversation to show, a lone tab for the public chat would have nothing to
  // switch to, so the whole strip goes.
  if (shownConversations.length === 0) return null;
  return (
    <nav aria-label={tr('private_inbox_title')} className={styles.strip}>
      <Tab
        icon={<Icon size={18} src={groups} />}
        isOpen={openConversationId === PUBLIC_ROOM}
        onOpen={() => conversations.openPublicChat()}
      >
        {tr('room_chat_title')}
      </Tab>
      {shownConversations.map((conversation) => (
        <ConversationTab conversation={conversation} key={conversation.id} />
      ))}
    </nav>
  );
});

/** Not an observer, because conversations are mutated in place. The strip re-renders all its tabs instead. */
function ConversationTab({ conversation }: { readonly conversation: Conversation }) {
  const { id, tier } = conversation;
  // Only the open tab gets an `onClose`, and with it a close button.
  const isOpen = id === model.room.openConversationId;
  return (
    <Tab
      icon={<PeerFace peer={conversation} size={22} />}
      isOpen={isOpen}
      isUnread={showsUnread(conversation)}
      onClose={isOpen ? () => void closeConversation(conversation) : undefined}
      onOpen={() => conversations.open(conversation)}
    >
      <Name>{shownNick(conversation.peerNickname)}</Name>
      {tier > 0 && <TierBadge height={14} tier={tier} width={14} />}
      <Offline peer={conversation} />
    </Tab>
  );
}

/**
 * An observer of its own, so that it can follow `hasLeft` by itself although the tab around it is
 * not one.
 */
const Offline = observer(({ peer }: { readonly peer: Peer }) => {
  if (!hasLeft(peer)) return null;
  const label = tr('left_room');
  return <span aria-label={label} className={styles.offline} role="img" title={label} />;
});

interface TabProps {
  readonly icon: ReactNode;
  readonly children: ReactNode;
  readonly isOpen: boolean;
  readonly isUnread?: boolean;
  readonly onOpen: () => void;
  /**
   * `undefined` is spelled out because `ConversationTab` passes it explicitly for tabs that aren't
   * open, which `exactOptionalPropertyTypes` would otherwise reject.
   */
  readonly onClose?: (() => void) | undefined;
}

function Tab({ icon, children, isOpen, isUnread = false, onOpen, onClose }: TabProps) {
  const tab = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Runs on mount and whenever `isOpen` changes. 'nearest' scrolls as little as possible, and
    // not at all if the tab is already in full view.
    if (isOpen) tab.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [isOpen]);
  return (
    <div className={styles.tab} data-open={isOpen} ref={tab}>
      <button aria-current={isOpen} onClick={onOpen} type="button">
        {icon}
        <span className={isUnread ? styles.unread : undefined}>{children}</span>
        {isUnread && (
          <span aria-label={tr('private_unread_badge')} className={styles.unreadDot} role="img" />
        )}
      </button>
      {onClose && (
        <IconButton icon={close} label={tr('close_private_session')} size={16} onClick={onClose} />
      )}
    </div>
  );
}
