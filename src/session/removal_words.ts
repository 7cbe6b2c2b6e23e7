import { tr } from '../i18n/translations';
import { model } from '../model/model';

const WORDS = {
  kicked: 'err_room_kicked',
  banned: 'err_room_banned',
  otherwise: 'removed_otherwise',
} as const;

/** Why somebody who was removed can do nothing more in the room. */
export function removalWords(): string {
  return tr(WORDS[model.room.removedAs]);
}
