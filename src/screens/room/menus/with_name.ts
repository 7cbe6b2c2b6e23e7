import { type Nickname, shownNick } from '../../../model/nicknames';
import { bidiIsolate } from '../../../text/bidi';

/** Adds the name of the person concerned to a title or notice, unless the name is "". */
export function withName(text: string, nickname: Nickname): string {
  return nickname ? `${text} • ${bidiIsolate(shownNick(nickname))}` : text;
}
