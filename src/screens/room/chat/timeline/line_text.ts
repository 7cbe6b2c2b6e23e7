import { smileName } from '../../../../i18n/smile_names/smile_names';
import { tr } from '../../../../i18n/translations';
import type { GiftLine, PresenceLine } from '../../../../model/lines';
import { shownNick } from '../../../../model/nicknames';
import { previewOf } from '../../../../session/chat/message_content';
import { bidiIsolate } from '../../../../text/bidi';
import { messageText } from '../../../../text/message_text';
import { plainTextLine } from '../../../../text/plain_text';
import { SMILE_CODES } from '../../../../text/smiles';
import type { Line } from './line_filter';

/** The plain text of a line, without line breaks. */
export function lineText(line: Line): string {
  switch (line.kind) {
    case 'message':
      // Smile codes are surrounded by spaces: if the user pastes the text into a message,
      // `breakUpTypedCodes` breaks up codes directly after a word.
      return (messageText(line)?.text ?? [])
        .map((run) => ('smile' in run ? ` ${run.text} ` : run.text))
        .join('')
        .replace(/\s+/g, ' ')
        .trim();
    case 'arrival':
    case 'departure':
      return `${bidiIsolate(line.actor)} ${presenceText(line)}`;
    case 'gift':
      return giftText(line);
    default:
      return plainTextLine(line.body);
  }
}

/**
 * The text that screen readers read out for a line that is out of view. The sender's name is on a
 * separate line, since it may need a voice for another language.
 */
export function spokenText(line: Line): string {
  if (line.kind !== 'message') return countsSeveralPeople(line) ? '' : lineText(line);
  const text = lineText(line) || (line.media ? previewOf(line) : '');
  const textWithSmileNames = text.replace(
    SMILE_CODES,
    (code) => smileName(Number(code.slice(1, -1))) || code,
  );
  return textWithSmileNames && `${shownNick(line.sender)}\n${textWithSmileNames}`;
}

/**
 * Whether the line says how many people have joined or left. Screen readers don't read out these
 * lines, since that would interfere with the people speaking in the room.
 */
export function countsSeveralPeople(line: Line): boolean {
  return 'others' in line && line.others > 0;
}

/** The text after the name of the person who joined or left. */
export function presenceText({ kind, others: count }: PresenceLine): string {
  const hasCome = kind === 'arrival';
  if (count > 0) return tr(hasCome ? 'room_many_joined' : 'room_many_left', { count });
  return tr(hasCome ? 'room_presence_joined' : 'room_presence_left');
}

function giftText({ actor, gift: { coins, receiver, toRoom } }: GiftLine): string {
  const sent = tr('gift_sent', { name: actor || tr('user_generic') });
  const whom = receiver || (toRoom ? tr('room') : '');
  return `${sent}${whom && ` → ${bidiIsolate(whom)}`}${coins > 0 ? ` ×${coins}` : ''}`;
}
