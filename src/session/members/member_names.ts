import { model } from '../../model/model';

/** The name id of the member with that nickname, 0 without one. */
export function nameIdOf(nickname: string): number {
  return model.room.members.findByNickname(nickname)?.nameId ?? 0;
}
