import error from '@material-symbols/svg-400/rounded/error-fill.svg';
import lock from '@material-symbols/svg-400/rounded/lock-fill.svg';
import { compareShallow, computed } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useMemo } from 'react';
import { tr } from '../../../../i18n/translations';
import { model } from '../../../../model/model';
import { sameNick } from '../../../../model/nicknames';
import { type ChatMessage, senderVisuals } from '../../../../text/chat_message';
import { loneAnimatedSmile, type Reply } from '../../../../text/markup';
import { ChatMarkup, ChatSmile } from '../../../../ui/chat_markup';
import { readableWithWhite } from '../../../../ui/colors';
import { CustomFilesImage } from '../../../../ui/custom_files_image';
import { Icon } from '../../../../ui/icon';
import { onLightGround } from '../../../../ui/name_color';
import { useRoom } from '../../room_context';
import { LineTime } from './line_time';
import styles from './message_item.module.css';
import { SenderAvatar } from './sender_avatar';

interface MessageItemProps {
  readonly message: ChatMessage;
  readonly isPrivate: boolean;
  /** Why the message didn't reach its receiver, "" when it did. */
  readonly notSent: string;
}

/** What a member said. */
export const MessageItem = observer(({ message, isPrivate, notSent }: MessageItemProps) => {
  const { composer } = useRoom();
  const { icon, photo, rank, nameColor } = useSenderVisuals(message);
  const { sender, body, reply } = message;
  const isOwn = sameNick(sender, model.MyNickname);
  const largeSmile = loneAnimatedSmile(body);
  const answer = () => {
    composer.startReplyTo(sender, body.runs.map((run) => run.text).join(''));
  };
  return (
    <div
      className={isOwn ? `${styles.message} ${styles.own}` : styles.message}
      style={
        rank === '0' ? undefined : ({ '--rank': onLightGround(message.rankColor) } as CSSProperties)
      }
    >
      <SenderAvatar badge={message.badge} icon={icon} photo={photo} />
      <div className={styles.content}>
        <div className={styles.head}>
          <button
            className={styles.name}
            onClick={answer}
            style={{ color: onLightGround(nameColor), fontWeight: Number(rank) > 1 ? 800 : 600 }}
            title={tr('reply')}
            type="button"
          >
            <bdi>{sender}</bdi>
          </button>
          {message.tier !== '0' && <CustomFilesImage code={message.tier} height={16} width={16} />}
          {isPrivate && (
            <span className={styles.lock}>
              <Icon size={12} src={lock} />
            </span>
          )}
          <LineTime time={message.time} />
        </div>
        {reply && <Quote isPrivate={isPrivate} reply={reply} />}
        {largeSmile && <ChatSmile size={48} smile={largeSmile} />}
        {!largeSmile && body.runs.length > 0 && (
          <div
            className={styles.body}
            style={{ color: readableWithWhite(message.color.slice(0, 7)) }}
          >
            <ChatMarkup markup={body} smileSize={22} />
          </div>
        )}
        {notSent && (
          <p className={styles.notSent}>
            <Icon size={14} src={error} />
            <bdi>
              {tr('message_not_sent')}: {notSent}
            </bdi>
          </p>
        )}
      </div>
    </div>
  );
});

/** How the sender looks now. Of all that happens among the members, only a new look redraws a line. */
function useSenderVisuals(message: ChatMessage) {
  const visuals = useMemo(() => {
    const read = () => {
      const { members } = model.room;
      members.watched();
      return senderVisuals(message, members.findByNickname(message.sender));
    };
    return computed(read, { equals: compareShallow });
  }, [message]);
  return visuals.get();
}

/** The message that this one answers. */
function Quote({ reply, isPrivate }: { readonly reply: Reply; readonly isPrivate: boolean }) {
  return (
    <blockquote className={isPrivate ? `${styles.quote} ${styles.private}` : styles.quote}>
      <b dir="auto">{reply.nick || tr('reply')}</b>
      {reply.text && <span dir="auto">{reply.text}</span>}
    </blockquote>
  );
}
