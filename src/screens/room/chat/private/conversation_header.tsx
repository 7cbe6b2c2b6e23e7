/*
 * Draws the bar above an open private conversation, with ways back to the inbox, to call the peer
 * and to close the conversation. The conversation comes from the model, while `memberOf` looks up
 * the matching member of the room. Typing and the call buttons depend on that member, but the
 * nickname and badge come from the conversation and so remain when there is none. Separately from
 * drawing, a MobX reaction tells screen reader users about changes in presence.
 */
import back from '@material-symbols/svg-400/rounded/chevron_left.svg';
import close from '@material-symbols/svg-400/rounded/close.svg';
import { reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { tr } from '../../../../i18n/translations';
import type { Peer } from '../../../../model/conversations';
import { model } from '../../../../model/model';
import { shownNick } from '../../../../model/nicknames';
import { conversations } from '../../../../session/chat/conversations';
import { hasLeft, memberOf } from '../../../../session/members/peers';
import { isTypingPrivately } from '../../../../session/members/typing';
import { conversationOnScreen } from '../../../../session/visible_conversation';
import { IconButton } from '../../../../ui/icon_button';
import { Name } from '../../../../ui/name';
import { announceToScreenReader } from '../../../../ui/screen_reader';
import { CallButtons } from '../../calls/call_buttons';
import { closeConversation } from '../../local_edits';
import { NameBadge } from '../../members/name_badge';
import styles from './conversation_header.module.css';

/** Shows the peer of the open conversation, and whether they are typing or have left the room. */
export const ConversationHeader = observer(() => {
  const { openConversation: conversation } = model.room;
  // Hooks must run in the same order on each render, so this stays above the early return. The
  // empty list ties the reaction to the conversation that was open on mount, and the returned
  // function stops it on unmount.
  useEffect(() => conversation && announcePresence(conversation), []);
  if (!conversation) return null;
  const peer = memberOf(conversation);
  // While this is true, the badge makes room for the typing note unless the conversation has a
  // tier above 0.
  const isTyping = peer !== undefined && isTypingPrivately(peer.nameId);
  return (
    <header className={styles.header}>
      <IconButton
        icon={back}
        label={tr('private_inbox_title')}
        onClick={() => conversations.openInbox()}
      />
      <h2>
        <small>{tr('private')}</small> <Name>{shownNick(conversation.peerNickname)}</Name>
      </h2>
      {(conversation.tier > 0 || !isTyping) && (
        <NameBadge look={conversation} nameId={conversation.peerNameId} />
      )}
      <span className={peer ? styles.typing : styles.left}>
        {hasLeft(conversation) && tr('left_room')}
        {isTyping && tr('typing_now')}
      </span>
      {peer && <CallButtons nameId={peer.nameId} />}
      <IconButton
        icon={close}
        label={tr('close_private_session')}
        size={20}
        onClick={() => void closeConversation(conversation)}
      />
    </header>
  );
});

/**
 * Announces to screen reader users when the peer leaves or returns, even if this happened while the
 * connection was lost.
 */
function announcePresence(peer: Peer): () => void {
  // A reaction skips its first value and then runs only when the value changes. A peer who had
  // already left when the header appeared is therefore not announced.
  return reaction(
    () => hasLeft(peer),
    (hasPeerLeft) => {
      // The member list is empty if the user is no longer in the room.
      if (conversationOnScreen() === null || model.room.members.size === 0) return;
      const text = tr(hasPeerLeft ? 'room_presence_left' : 'room_presence_joined');
      announceToScreenReader(`${shownNick(peer.peerNickname)}\n${text}`);
    },
  );
}
