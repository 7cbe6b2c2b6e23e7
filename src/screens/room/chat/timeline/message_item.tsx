import error from '@material-symbols/svg-400/rounded/error-fill.svg';
import lock from '@material-symbols/svg-400/rounded/lock-fill.svg';
import schedule from '@material-symbols/svg-400/rounded/schedule.svg';
import { compareShallow, computed } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useMemo } from 'react';
import { dirAndLang } from '../../../../i18n/direction';
import { tr, withColon } from '../../../../i18n/translations';
import type { PrivateMessage, PublicMessage, Reply } from '../../../../model/lines';
import { model } from '../../../../model/model';
import { shownNick } from '../../../../model/nicknames';
import { isUnsent } from '../../../../session/chat/delivery';
import { givenUpMessage, resendMessage } from '../../../../session/chat/outbox';
import { bidiIsolate } from '../../../../text/bidi';
import { loneAnimatedSmile, textToMarkup } from '../../../../text/markup';
import { messageText } from '../../../../text/message_text';
import { truncateText } from '../../../../text/smiles';
import { ChatMarkup, ChatSmile } from '../../../../ui/chat_markup';
import { readableWithWhite } from '../../../../ui/colors';
import { Icon } from '../../../../ui/icon';
import { nameColor } from '../../../../ui/name_color';
import { TierBadge } from '../../../../ui/tier_badge';
import { Avatar } from '../../../shared/avatar';
import { chatNameGlow } from '../../members/name_glow';
import { MessageMedia } from '../media/message_media';
import { FoldableMarkup } from './foldable_markup';
import cardStyles from './line_card.module.css';
import { LineTime } from './line_time';
import styles from './message_item.module.css';
import { senderLook } from './sender_look';
import { useMentionSeen } from './use_mention_seen';

type Message = PublicMessage | PrivateMessage;

/** From this rank on, names are smaller, as their glow makes them stand out. */
const SMALL_NAME_RANK = 8;

/** A message in the public chat or in a private conversation. */
export const MessageItem = observer(({ line }: { readonly line: Message }) => {
  const { avatarIcon, avatarUrl, rank, nameColorType } = useSenderLook(line);
  const mentionRef = useMentionSeen(line);
  const message = messageText(line);
  if (!message) return null;
  const { text, reply } = message;
  const { look: lookWhenSent } = line;
  const sender = shownNick(line.sender);
  const isPrivate = 'conversationId' in line;
  const largeSmile = loneAnimatedSmile(text);
  return (
    <div
      className={`${cardStyles.card} ${styles.message}`}
      ref={mentionRef}
      style={
        // Private messages don't show the color of the sender's rank.
        isPrivate || rank === 0
          ? undefined
          : ({
              '--rank': nameColor(lookWhenSent.rank, lookWhenSent.nameColorType),
            } as CSSProperties)
      }
    >
      <Avatar icon={avatarIcon} name={sender} photo={avatarUrl} size={30} />
      <div className={styles.content}>
        <div className={styles.head}>
          <button
            aria-haspopup="menu"
            className={rank >= SMALL_NAME_RANK ? `${styles.name} ${styles.smallName}` : styles.name}
            {...dirAndLang(sender)}
            style={{
              color: nameColor(rank, nameColorType),
              fontWeight: rank > 1 ? 800 : 600,
              textShadow: chatNameGlow(rank),
            }}
            type="button"
          >
            {sender}
          </button>
          {lookWhenSent.tier > 0 && <TierBadge height={16} tier={lookWhenSent.tier} width={16} />}
          {isPrivate && (
            <span className={styles.lock}>
              <Icon size={12} src={lock} />
            </span>
          )}
          <LineTime time={line.time} />
        </div>
        {line.media && <MessageMedia media={line.media} />}
        {reply && <Quote isPrivate={isPrivate} reply={reply} />}
        {largeSmile && <ChatSmile size={48} smile={largeSmile} />}
        {!largeSmile && text.length > 0 && (
          <div className={styles.body} style={{ color: readableWithWhite(line.textColor) }}>
            <FoldableMarkup markup={text} />
          </div>
        )}
        {isPrivate && <PendingStatus line={line} />}
        {isPrivate && <FailedStatus line={line} />}
      </div>
    </div>
  );
});

/**
 * Shows why a private message has not been sent yet. If the connection is lost while a message is
 * being sent, the message is sent again.
 */
const PendingStatus = observer(({ line }: { readonly line: PrivateMessage }) => {
  if (!isUnsent(line)) return null;
  const isOnline = model.room.joinState.kind === 'inside';
  const isInProgress = isOnline && line.delivery?.state !== 'held';
  return (
    <p
      aria-live={isInProgress ? 'off' : undefined}
      className={styles.waiting}
      data-online={isOnline}
    >
      <Icon size={14} src={schedule} />
      {isOnline ? pendingText(line) : tr('message_waiting')}
    </p>
  );
});

function pendingText({ delivery }: PrivateMessage): string {
  if (delivery?.state === 'held') {
    return `${withColon(tr('message_not_sent_yet'))} ${bidiIsolate(delivery.reason)}`;
  }
  return tr(delivery?.state === 'sending' ? 'message_under_way' : 'message_in_turn');
}

/**
 * Shows why a private message was not sent, or may not have been. Such messages are no longer
 * retried automatically.
 */
const FailedStatus = observer(
  ({ line: { clientId, delivery } }: { readonly line: PrivateMessage }) => {
    if (delivery?.state !== 'unanswered' && delivery?.state !== 'failed') return null;
    const [status, reason] =
      delivery.state === 'failed'
        ? [tr('message_not_sent'), delivery.reason]
        : [tr('message_perhaps_not_sent'), tr('message_unanswered')];
    return (
      <p className={styles.notSent}>
        <Icon size={14} src={error} />
        <span>
          {withColon(status)} <bdi>{reason}</bdi>
        </span>
        {givenUpMessage(clientId) && (
          <button onClick={() => resendMessage(clientId)} type="button">
            {tr('message_send_again')}
          </button>
        )}
      </p>
    );
  },
);

/**
 * The sender's current look. A line re-renders only if the look changes, not on every change to the
 * member list.
 */
function useSenderLook(line: Message) {
  const look = useMemo(() => computed(() => senderLook(line), { equals: compareShallow }), [line]);
  return look.get();
}

interface QuoteProps {
  readonly reply: Reply;
  readonly isPrivate: boolean;
}

/** In characters; more than fits into the single line of a quote. */
const MAX_QUOTE_LENGTH = 200;

/**
 * The quoted message in a reply. When the reply appears, screen readers announce only who is quoted,
 * because the quoted text would sound like part of the reply.
 */
const Quote = observer(({ reply, isPrivate }: QuoteProps) => {
  const name = shownNick(reply.name);
  return (
    <blockquote className={isPrivate ? `${styles.quote} ${styles.private}` : styles.quote}>
      <b
        aria-label={name ? tr('comment_reply_to', { name }) : tr('reply')}
        dir={dirAndLang(reply.name).dir}
        role="img"
      >
        {name || tr('reply')}
      </b>
      {reply.text && (
        <span aria-live="off" className={styles.quoted}>
          <ChatMarkup
            markup={textToMarkup(truncateText(reply.text, MAX_QUOTE_LENGTH))}
            smileSize={15}
          />
        </span>
      )}
    </blockquote>
  );
});
