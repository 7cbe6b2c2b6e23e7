import clear from '@material-symbols/svg-400/rounded/cancel-fill.svg';
import { autorun } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type KeyboardEvent, type RefObject, useLayoutEffect } from 'react';
import { direction } from '../../../../i18n/direction';
import { tr } from '../../../../i18n/translations';
import { model } from '../../../../model/model';
import { shownNick } from '../../../../model/nicknames';
import { notifyTyping } from '../../../../session/members/typing';
import { personalSettings } from '../../../../settings/personal_settings';
import { readableWithWhite } from '../../../../ui/colors';
import { IconButton } from '../../../../ui/icon_button';
import { useRoom } from '../../room_context';
import styles from './message_field.module.css';

// Phones zoom into fields with smaller letters.
const MIN_FONT_SIZE = 16;
const MAX_FONT_SIZE = 19;

interface MessageFieldProps {
  readonly field: RefObject<HTMLTextAreaElement | null>;
  /** The smiles have the keyboard's place; a tap on the field gives it back. */
  readonly isKeyboardAway: boolean;
  readonly onTap: () => void;
  readonly onSend: () => void;
}

/**
 * Where the user writes. The field keeps its text itself: a letter redraws no component, which leaves
 * a slow phone the time for the lines of a busy room.
 */
export const MessageField = observer((props: MessageFieldProps) => {
  const { field, isKeyboardAway, onTap, onSend } = props;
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
      // Even the same one would have the field styled anew.
      if (element.dir !== dir) element.dir = dir;
      wrapper.dataset.text = `${text}\n`;
    });
  }, [composer, field]);

  useLayoutEffect(() => composer.attachField(() => field.current?.focus()), [composer, field]);

  const handleInput = (value: string) => {
    composer.text = value;
    if (value.trim()) notifyTyping(peer);
  };
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    // On a phone the key breaks the line: there the send button is as near.
    if (!matchMedia('(hover: hover) and (pointer: fine)').matches) return;
    event.preventDefault();
    onSend();
  };
  return (
    <div className={styles.field}>
      <div className={styles.grow} style={textStyle()}>
        <textarea
          aria-label={hint}
          onInput={(event) => handleInput(event.currentTarget.value)}
          onClick={isKeyboardAway ? onTap : undefined}
          onKeyDown={handleKeyDown}
          placeholder={hint}
          readOnly={isKeyboardAway}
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
            if (!isKeyboardAway) field.current?.focus();
          }}
        />
      )}
    </div>
  );
});

/** In the place of the browser's own hint, which is cut at the wrong end of a name that runs the other way. */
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

/** As the message will look. */
function textStyle() {
  const { textColor, fontBold, fontItalic, fontSize } = personalSettings;
  return {
    color: readableWithWhite(textColor),
    fontSize: Math.min(MAX_FONT_SIZE, Math.max(MIN_FONT_SIZE, fontSize)),
    fontWeight: fontBold ? 700 : 400,
    fontStyle: fontItalic ? 'italic' : 'normal',
  };
}
