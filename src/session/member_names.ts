import { model } from '../model/model';
import { integerOf } from '../text/lenient';

/** The name id of the member with that nickname, 0 without one. */
export function nameIdForNick(nickname: string): number {
  return integerOf(model.room.members.findByNickname(nickname)?.USnameId);
}
