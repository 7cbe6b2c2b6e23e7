/*
 * Shows one timeline, filled either with the public lines or with the open private conversation,
 * below a matching header or banner. `PrvOpenId` makes every one of these choices, so they change
 * together.
 */
import down from '@material-symbols/svg-400/rounded/keyboard_arrow_down.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { Icon } from '../../../ui/icon';
import { useRoom } from '../room_context';
import { ClassicTimelineEmptyState } from './classic_timeline_empty_state';
import { PrivateConversationHeader } from './private/private_conversation_header';
import { PrivateThreadStrip } from './private/private_thread_strip';
import { UnreadPrivateInboxBanner } from './private/unread_private_inbox_banner';
import styles from './public_or_private_chat_list.module.css';
import { Timeline } from './timeline/timeline';

/** The public chat, or the private conversation that is open. */
export const PublicOrPrivateChatList = observer(() => {
  // A falsy `id` means the public chat. As `id` is also the key of `Timeline`, switching
  // conversations mounts a new timeline instead of reusing the old one's state.
  const { PrvOpenId: id, PrvOpenName: peer, publicLines, openConversation } = model.room;
  return (
    <div className={styles.chat}>
      <PrivateThreadStrip />
      {id ? <PrivateConversationHeader /> : <UnreadPrivateInboxBanner />}
      <div className={styles.lines}>
        <Timeline
          empty={<ClassicTimelineEmptyState />}
          conversation={id}
          key={id}
          lines={id ? openConversation : publicLines}
          name={id ? `${tr('private')} ${peer}` : tr('room_chat_title')}
        />
        <ScrollDownFab />
      </div>
    </div>
  );
});

/** Leads back to the newest lines. */
const ScrollDownFab = observer(() => {
  // The scroll state comes from the room context, not from props. As a separate observer, this
  // button can appear and vanish without re-rendering the list.
  const { timeline } = useRoom();
  if (!timeline.showScrollDown) return null;
  return (
    <button
      aria-label={tr('scroll_to_newest')}
      className={styles.down}
      onClick={() => timeline.scrollToBottom()}
      type="button"
    >
      <Icon src={down} />
    </button>
  );
});
