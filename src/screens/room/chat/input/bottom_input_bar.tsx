/*
 * Combines the reply strip, microphone buttons, message field, send button and emoji panel into
 * the bar below the chat. The composer holds what is being written and decides whether it can be
 * sent, while this component keeps only whether the emoji panel is open. That state switches
 * between panel and on-screen keyboard, so the handlers move the field's focus along with it.
 */
import keyboard from '@material-symbols/svg-400/rounded/keyboard.svg';
import lock from '@material-symbols/svg-400/rounded/lock-fill.svg';
import { observer } from 'mobx-react-lite';
import { type MouseEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { tr } from '../../../../i18n/translations';
import { model } from '../../../../model/model';
import { platform } from '../../../../platform/platform';
import { CustomImageAssete } from '../../../../ui/asset_images';
import { onBack } from '../../../../ui/back';
import { Icon } from '../../../../ui/icon';
import { MicButtons } from '../../mic/mic_buttons';
import { useRoom } from '../../room_context';
import styles from './bottom_input_bar.module.css';
import { EmojiPanel } from './emoji_panel';
import { MessageField } from './message_field';
import { ReplyStrip } from './reply_strip';

const SPRING_BACK = [{ scale: 0.94 }, { scale: 1 }];

/** Where the user writes to the room, or to the member of the open conversation. */
export const BottomInputBar = observer(() => {
  const { composer, timeline } = useRoom();
  const field = useRef<HTMLTextAreaElement>(null);
  const sendButton = useRef<HTMLButtonElement>(null);
  const [emojiPanelOpen, setEmojiPanelOpen] = useState(false);
  // While the panel is open, going back closes it. What onBack returns serves as the effect's
  // cleanup, so the handler lasts only as long as the panel is open.
  useEffect(
    () => (emojiPanelOpen ? onBack(() => setEmojiPanelOpen(false)) : undefined),
    [emojiPanelOpen],
  );

  const send = () => {
    // The disabled button isn't enough, because the message field calls this function too.
    if (!composer.canSend) return;
    platform.phone.selectionClick();
    sendButton.current?.animate(SPRING_BACK, 140);
    composer.onSendMessage();
    timeline.scrollToBottom();
    // With the panel open, focusing the field could bring the keyboard up as well, so the focus is
    // left alone.
    if (!emojiPanelOpen) field.current?.focus();
  };
  const openEmojiPanel = () => {
    platform.phone.selectionClick();
    // Taking the focus from the field sends the keyboard away and makes room for the panel.
    field.current?.blur();
    setEmojiPanelOpen(true);
  };
  const backToKeyboard = () => {
    // The keyboard comes only to a field that can be written in when it gets the focus.
    flushSync(() => setEmojiPanelOpen(false));
    // Focusing a field that already has the focus does nothing, so it is blurred first to make the
    // focus count as new.
    field.current?.blur();
    field.current?.focus();
  };
  const isPrivate = model.room.PrvOpenName !== '';
  return (
    <div className={styles.bar}>
      <ReplyStrip />
      {/* A tap on a button must not take the keyboard away. */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus where it is. */}
      <div className={styles.row} onMouseDown={keepFocus}>
        <MicButtons />
        <div className={isPrivate ? `${styles.box} ${styles.private}` : styles.box}>
          {isPrivate && <Icon size={16} src={lock} />}
          <MessageField
            field={field}
            isKeyboardAway={emojiPanelOpen}
            onSend={send}
            onTap={backToKeyboard}
          />
          <button
            aria-expanded={emojiPanelOpen}
            aria-label={tr('emoji_classic_hint')}
            className={styles.button}
            onClick={emojiPanelOpen ? backToKeyboard : openEmojiPanel}
            type="button"
          >
            {emojiPanelOpen ? (
              <Icon src={keyboard} />
            ) : (
              <CustomImageAssete path="assets/images/icons/smile1.png" size={28} />
            )}
          </button>
        </div>
        <SendButton button={sendButton} onSend={send} />
      </div>
      {emojiPanelOpen && <EmojiPanel field={field} />}
    </div>
  );
});

interface SendButtonProps {
  readonly button: RefObject<HTMLButtonElement | null>;
  readonly onSend: () => void;
}

/**
 * Reading canSend inside this observer lets the button enable or disable itself without redrawing
 * the whole bar.
 */
const SendButton = observer(({ button, onSend }: SendButtonProps) => (
  <button
    aria-label={tr('send')}
    className={`${styles.button} ${styles.send}`}
    disabled={!useRoom().composer.canSend}
    onClick={onSend}
    ref={button}
    type="button"
  >
    <CustomImageAssete path="assets/images/icons/send1.png" size={38} />
  </button>
));

/**
 * Preventing the default of a mouse press stops the focus from moving, while the click still
 * arrives. The text area is exempt, because there the default action places the cursor and gives
 * the focus.
 */
function keepFocus(event: MouseEvent): void {
  if (!(event.target instanceof HTMLTextAreaElement)) event.preventDefault();
}
