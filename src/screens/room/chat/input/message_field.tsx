import clear from '@material-symbols/svg-400/rounded/cancel-fill.svg';
import { autorun } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type KeyboardEvent, type RefObject, useLayoutEffect } from 'react';
import { direction } from '../../../../i18n/direction';
import { tr } from '../../../../i18n/translations';
import { model } from '../../../../model/model';
import { shownNick } from '../../../../model/nicknames';
import { sendTyping } from '../../../../session/members/typing';
import { personalSettings } from '../../../../settings/personal_settings';
import { readableWithWhite } from '../../../../ui/colors';
import { IconButton } from '../../../../ui/icon_button';
import { hasHardwareKeyboard } from '../../../../ui/soft_keyboard';
import { useRoom } from '../../room_context';
import styles from './message_field.module.css';

// Phones zoom into text fields with a smaller font.
const MIN_FONT_SIZE = 16;
const MAX_FONT_SIZE = 19;

interface MessageFieldProps {
  readonly field: RefObject<HTMLTextAreaElement | null>;
  /** Whether the smile panel is open instead of the keyboard. A tap on the field then opens the keyboard. */
  readonly isSmilePanelOpen: boolean;
  readonly onTap: () => void;
  readonly onSend: () => void;
}

/**
 * The message field. The `textarea` itself holds the text, so that typing doesn't re-render any
 * component. This leaves slow phones time to draw the lines of a busy room.
 */
export const MessageField = observer((props: MessageFieldProps) => {
  const { field, isSmilePanelOpen, onTap, onSend } = props;
  const { composer } = useRoom();
  const { openConversation: peer } = model.room;
  const hint = peer
    ? tr('private_message_hint', { name: shownNick(peer.peerNickname) })
    : tr('public_message_hint');

  useLayoutEffect(() => {
    const element = field.current;
    const wrapper = element?.parentElement;
    if (!element || !wrapper) return;
    return autorun(() => {
      const { text } = composer;
      if (element.value !== text) element.value = text;
      const dir = direction.forField(text);
      // Setting `dir` restyles the field, even if the value stays the same.
      if (element.dir !== dir) element.dir = dir;
      wrapper.dataset.text = `${text}\n`;
    });
  }, [composer, field]);

  useLayoutEffect(() => composer.attachField(() => field.current?.focus()), [composer, field]);

  const handleInput = (value: string) => {
    composer.text = value;
    if (value.trim()) sendTyping(peer);
  };
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    // On phones, Enter inserts a line break, since the send button is just as close.
    if (!hasHardwareKeyboard()) return;
    event.preventDefault();
    onSend();
  };
  return (
    <div className={styles.field}>
      <div className={styles.grow} style={textStyle()}>
        <textarea
          aria-label={hint}
          onInput={(event) => handleInput(event.currentTarget.value)}
          onClick={isSmilePanelOpen ? onTap : undefined}
          onKeyDown={handleKeyDown}
          placeholder={hint}
          readOnly={isSmilePanelOpen}
          ref={field}
          rows={1}
        />
        <Placeholder text={hint} />
      </div>
      {composer.canSend && (
        <IconButton
          icon={clear}
          label={tr('clear')}
          size={18}
          onClick={() => {
            composer.text = '';
            if (!isSmilePanelOpen) field.current?.focus();
          }}
        />
      )}
    </div>
  );
});

/**
 * Replaces the browser's placeholder, which truncates names at the wrong end if they run in the
 * other text direction.
 */
function Placeholder({ text }: { readonly text: string }) {
  const [before, name, after] = text.split(/\u2068(.*)\u2069/);
  return (
    <span aria-hidden className={styles.hint}>
      {before}
      {name && <bdi>{name}</bdi>}
      {after}
    </span>
  );
}

/** Styles the text like the message that will be sent. */
function textStyle() {
  const { textColor, fontBold, fontItalic, fontSize } = personalSettings;
  return {
    color: readableWithWhite(textColor),
    fontSize: Math.min(MAX_FONT_SIZE, Math.max(MIN_FONT_SIZE, fontSize)),
    fontWeight: fontBold ? 700 : 400,
    fontStyle: fontItalic ? 'italic' : 'normal',
  };
}
