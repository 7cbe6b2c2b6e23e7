/*
 * Lays out the chat column and decides whether it shows the public chat or a private conversation.
 * The open conversation's ID makes that choice for the header, the lines and the timeline's name,
 * so they switch together. The scroll button shares the room's timeline object with the list.
 */
import down from '@material-symbols/svg-400/rounded/keyboard_arrow_down.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { IconButton } from '../../../ui/icon_button';
import { useRoom } from '../room_context';
import styles from './chat_area.module.css';
import { EmptyTimeline } from './empty_timeline';
import { ConversationHeader } from './private/conversation_header';
import { ConversationStrip } from './private/conversation_strip';
import { UnreadBanner } from './private/unread_banner';
import { Timeline } from './timeline/timeline';

/** The public chat or the open private conversation. */
export const ChatArea = observer(() => {
  // The number of jumps is part of the timeline's key, so a change mounts a new timeline: ID 7
  // goes from "7 2" to "7 3".
  const { timeline } = useRoom();
  const { openConversationId: id, openPeerNickname: peer, publicLines, privateLines } = model.room;
  return (
    <div className={styles.chat}>
      <ConversationStrip />
      {id ? <ConversationHeader key={id} /> : <UnreadBanner />}
      <div className={styles.lines}>
        <Timeline
          empty={<EmptyTimeline />}
          conversationId={id}
          key={`${id} ${timeline.jumps}`}
          lines={id ? privateLines : publicLines}
          name={id ? `${tr('private')} ${peer}` : tr('room_chat_title')}
        />
        <ScrollDownFab />
      </div>
    </div>
  );
});

/** The button that scrolls to the newest lines. */
const ScrollDownFab = observer(() => {
  const { timeline } = useRoom();
  if (!timeline.showScrollDown) return null;
  return (
    <IconButton
      icon={down}
      label={tr('scroll_to_newest')}
      className={styles.down}
      onClick={() => timeline.scrollToBottom()}
    />
  );
});
