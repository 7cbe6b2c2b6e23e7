/*
 * Shows the name and text being replied to, with a button that cancels the reply. It keeps no
 * state of its own: the `composer` of the room holds the reply, and cancelling there makes the
 * strip disappear.
 */
import close from '@material-symbols/svg-400/rounded/close.svg';
import reply from '@material-symbols/svg-400/rounded/reply.svg';
import { observer } from 'mobx-react-lite';
import { dirAndLang } from '../../../../i18n/direction';
import { tr } from '../../../../i18n/translations';
import { textToMarkup } from '../../../../text/markup';
import { ChatMarkup } from '../../../../ui/chat_markup';
import { Icon } from '../../../../ui/icon';
import { IconButton } from '../../../../ui/icon_button';
import { useRoom } from '../../room_context';
import styles from './reply_strip.module.css';

/** Shows the message that the user is replying to. */
export const ReplyStrip = observer(() => {
  const { composer } = useRoom();
  // `InputBar` renders this component unconditionally, so the case without a reply is handled
  // here.
  if (!composer.isReplying) return null;
  return (
    <section aria-label={tr('reply')} className={styles.strip}>
      <Icon size={20} src={reply} />
      <div>
        <b {...dirAndLang(composer.replyName)}>{composer.replyName}</b>
        <ChatMarkup markup={textToMarkup(composer.replyText)} smileSize={15} />
      </div>
      <IconButton
        icon={close}
        label={tr('cancel')}
        size={20}
        onClick={() => composer.cancelReply()}
      />
    </section>
  );
});
