import { type TranslationKey, tr } from '../i18n/translations';
import { model } from '../model/model';
import { isOver, type Reason, type Removal } from '../model/standing';

const WORDS: Readonly<Record<Removal, TranslationKey>> = {
  kicked: 'err_room_kicked',
  banned: 'err_room_banned',
  removed: 'removed_otherwise',
};

/** Why the user isn't in the room; "" where the page that had it in their place has ended since. */
export function reasonWords(reason: Reason): string {
  if (reason.why === 'refused') return reason.words;
  if (reason.why !== 'elsewhere') return reason.words || tr(WORDS[reason.why]);
  const { keptBy } = model.room;
  if (keptBy === 'nobody') return '';
  // A page that has slept hears of the other one only after the server's word.
  return tr(keptBy === 'this page' ? 'err_session_replaced' : 'room_open_elsewhere');
}

/** Why nothing more of what the user does in the room goes out; "" where it may. */
export function removalWords(): string {
  const { standing } = model.room;
  return standing.kind === 'out' && isOver(standing.reason) ? reasonWords(standing.reason) : '';
}
