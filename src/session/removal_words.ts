import { tr } from '../i18n/translations';
import { model } from '../model/model';

const WORDS = {
  kicked: 'err_room_kicked',
  banned: 'err_room_banned',
  otherwise: 'removed_otherwise',
} as const;

/** Why somebody who is out of the room for good can do nothing more in it; "" for everybody else. */
export function removalWords(): string {
  const { entry, removedAs, refusal } = model.room;
  if (entry === 'removed') return tr(WORDS[removedAs]);
  return entry === 'rejected' ? refusal : '';
}
