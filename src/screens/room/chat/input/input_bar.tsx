/*
 * Draws the bar in which a message is written and switches the space below it between the phone's
 * keyboard and the smile panel. The text and the panel's open state live in the room's `composer`,
 * while focus is moved through the `field` ref, which is shared with the message field, the smile
 * panel and the hook for typing without focus. Sending by button or by Enter ends in the same
 * `send` function. The order of blur, state change and focus matters in the handlers, since phones
 * tie their keyboard to the focus.
 */
import add from '@material-symbols/svg-400/rounded/add.svg';
import keyboard from '@material-symbols/svg-400/rounded/keyboard.svg';
import lock from '@material-symbols/svg-400/rounded/lock-fill.svg';
import smile from '@material-symbols/svg-400/rounded/mood.svg';
import arrow from '@material-symbols/svg-400/rounded/send-fill.svg';
import { observer } from 'mobx-react-lite';
import { type MouseEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { tr } from '../../../../i18n/translations';
import { model } from '../../../../model/model';
import { platform } from '../../../../platform/platform';
import { onBack } from '../../../../ui/back';
import { Icon } from '../../../../ui/icon';
import { IconButton } from '../../../../ui/icon_button';
import { MicButtons } from '../../mic/mic_buttons';
import { useRoom } from '../../room_context';
import { showMoreActions } from '../more_actions';
import styles from './input_bar.module.css';
import { MessageField } from './message_field';
import { ReplyStrip } from './reply_strip';
import { SmilePanel } from './smile_panel';
import { useTypingWithoutFocus } from './use_typing_without_focus';

/** Longer than a tap. */
const BLUR_DELAY_MS = 300;
/**
 * The button jumps to 94% of its size and grows back to full size within the 140 ms given in
 * `send`.
 */
const SEND_ANIMATION = [{ scale: 0.94 }, { scale: 1 }];

/** The bar for writing to the room or to the peer of the open conversation. */
export const InputBar = observer(() => {
  const room = useRoom();
  const { composer, timeline } = room;
  const { isSmilePanelOpen } = composer;
  // Stored on the composer instead of in component state, so the value outlives this component.
  // That is why the effect below has to reset it on unmount.
  const setSmilePanelOpen = (isOpen: boolean) => {
    composer.isSmilePanelOpen = isOpen;
  };
  const field = useRef<HTMLTextAreaElement>(null);
  const sendButton = useRef<HTMLButtonElement>(null);
  // Follows the focus of the field, but turns false only after the delay in `onBlur`. Together
  // with the open panel, it sets `data-writing` for the stylesheet.
  const [isWriting, setWriting] = useState(false);
  // Whatever `onBack` returns serves as the cleanup of the effect, so the handler is tied to the
  // time in which the panel is open.
  useEffect(
    () => (isSmilePanelOpen ? onBack(() => setSmilePanelOpen(false)) : undefined),
    [isSmilePanelOpen],
  );
  // The list of conversations replaces this bar. When it returns, the panel should be closed.
  useEffect(() => () => setSmilePanelOpen(false), []);

  const send = () => {
    // Needed although the button is disabled in this case, because Enter in the message field
    // calls `send` directly.
    if (!composer.canSend) return;
    platform.phone.selectionClick();
    sendButton.current?.animate(SEND_ANIMATION, 140);
    composer.send();
    timeline.scrollToBottom();
    // With the panel open, the field is read-only and the user goes on picking smiles, so the
    // focus is left alone.
    if (!isSmilePanelOpen) field.current?.focus();
  };
  const openSmilePanel = () => {
    platform.phone.selectionClick();
    field.current?.blur();
    setSmilePanelOpen(true);
  };
  const backToKeyboard = () => {
    // Rendered synchronously, because phones open the keyboard only for a field that is editable
    // when it gets the focus.
    flushSync(() => setSmilePanelOpen(false));
    // A tap on the read-only field has already given it the focus, and focusing a focused element
    // does nothing. The blur makes the next line a real change of focus.
    field.current?.blur();
    field.current?.focus();
  };
  // Passing `backToKeyboard` instead of a plain focus call also closes the smile panel, so the
  // field is editable when the typed letter arrives.
  useTypingWithoutFocus(field, backToKeyboard);
  const openMoreActions = (event: MouseEvent<HTMLElement>) => {
    platform.phone.selectionClick();
    field.current?.blur();
    setSmilePanelOpen(false);
    showMoreActions(room, event.currentTarget);
  };
  const isPrivate = model.room.openPeerNickname !== '';
  return (
    // A tap on a button must not close the keyboard.
    // biome-ignore lint/a11y/noStaticElementInteractions: the handler only keeps the focus where it is.
    <div
      className={styles.bar}
      onBlur={() =>
        // Delayed, because the tap that took the focus from the field would miss its target if the
        // layout changed immediately.
        platform.clock.after(BLUR_DELAY_MS, () =>
          setWriting(document.activeElement === field.current),
        )
      }
      onFocus={() => setWriting(document.activeElement === field.current)}
      onMouseDown={keepFocus}
    >
      <ReplyStrip />
      <div className={styles.row} data-writing={isWriting || isSmilePanelOpen || undefined}>
        <MicButtons />
        <IconButton
          aria-haspopup="menu"
          className={styles.more}
          icon={add}
          label={tr('more_actions')}
          onClick={openMoreActions}
          size={28}
        />
        <div className={isPrivate ? `${styles.box} ${styles.private}` : styles.box}>
          {isPrivate && <Icon size={16} src={lock} />}
          <MessageField
            field={field}
            isSmilePanelOpen={isSmilePanelOpen}
            onSend={send}
            onTap={backToKeyboard}
          />
          <IconButton
            aria-expanded={isSmilePanelOpen}
            className={styles.smiles}
            icon={isSmilePanelOpen ? keyboard : smile}
            label={tr('emoji_classic_hint')}
            onClick={isSmilePanelOpen ? backToKeyboard : openSmilePanel}
          />
        </div>
        <SendButton button={sendButton} onSend={send} />
      </div>
      {isSmilePanelOpen && <SmilePanel field={field} />}
    </div>
  );
});

interface SendButtonProps {
  readonly button: RefObject<HTMLButtonElement | null>;
  readonly onSend: () => void;
}

/**
 * A separate observer, so that a change of `canSend` while typing re-renders this button and not
 * the whole bar.
 */
const SendButton = observer(({ button, onSend }: SendButtonProps) => (
  <IconButton
    className={styles.send}
    disabled={!useRoom().composer.canSend}
    icon={arrow}
    label={tr('send')}
    onClick={onSend}
    ref={button}
    size={22}
  />
));

/**
 * Cancelling `mousedown` stops the browser from moving the focus, while the click still happens.
 * The text area is exempt, because it needs the default action to take the focus and place the
 * cursor.
 */
function keepFocus(event: MouseEvent): void {
  if (!(event.target instanceof HTMLTextAreaElement)) event.preventDefault();
}
