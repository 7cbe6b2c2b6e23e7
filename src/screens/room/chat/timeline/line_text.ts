import { tr } from '../../../../i18n/translations';
import type { GiftLine } from '../../../../model/lines';
import { isolated } from '../../../../text/isolated';
import { writtenText } from '../../../../text/markup';
import { messageText } from '../../../../text/message_text';
import { plainLine } from '../../../../text/plain_text';
import type { Line } from './shown_lines';

/** What a line says, as plain text without breaks. */
export function lineText(line: Line): string {
  switch (line.kind) {
    case 'message':
      return writtenText(messageText(line)?.text ?? [])
        .replace(/\s+/g, ' ')
        .trim();
    case 'arrival':
      return `${isolated(line.actor)} ${tr('room_presence_joined')}`;
    case 'departure':
      return `${isolated(line.actor)} ${tr('room_presence_left')}`;
    case 'gift':
      return giftWords(line);
    default:
      return plainLine(line.body);
  }
}

function giftWords({ actor, gift: { coins, receiver, toRoom } }: GiftLine): string {
  const sent = tr('gift_sent', { name: actor || tr('user_generic') });
  const whom = receiver || (toRoom ? tr('room') : '');
  return `${sent}${whom && ` → ${isolated(whom)}`}${coins > 0 ? ` ×${coins}` : ''}`;
}
