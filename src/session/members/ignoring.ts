import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';

/** Whether the user wants to read nothing by this member in the room's chat. */
export function isIgnored(nickname: string): boolean {
  return model.room.ignoredNicknames.includes(normNick(nickname));
}

/** Ignores the member, or no longer; tells which. */
export function toggleIgnored(nickname: string): boolean {
  const { room } = model;
  const name = normNick(nickname);
  const others = room.ignoredNicknames.filter((ignored) => ignored !== name);
  const isIgnoredNow = others.length === room.ignoredNicknames.length;
  room.ignoredNicknames = isIgnoredNow ? [...others, name] : others;
  return isIgnoredNow;
}
