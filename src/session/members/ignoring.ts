import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';

/** Whether the user wants to read nothing by this member in the room's chat. */
export function isIgnored(nickname: string): boolean {
  return model.ignoredNicknames.has(normNick(nickname));
}

/** Ignores the member, or no longer; tells which. */
export function toggleIgnored(nickname: string): boolean {
  const name = normNick(nickname);
  if (model.ignoredNicknames.delete(name)) return false;
  model.ignoredNicknames.add(name);
  return true;
}
