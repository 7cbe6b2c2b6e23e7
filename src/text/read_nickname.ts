import { model } from '../model/model';
import { asNickname, type Named, type Nickname } from '../model/nicknames';
import { isRegistered } from '../model/people';
import { decodeEntities } from './html_tokenizer';
import { textOf } from './lenient_json';
import { plainNick } from './plain_text';

/** With the HTML around it. */
const MAX_FORMATTED_LENGTH = 300;

/**
 * Somebody's name as people read it, of what their server wrote. Servers write those of registered people as HTML,
 * such as with their colour, or with escaped signs, in one message and not in the next. Guests have typed theirs,
 * whatever it looks like, and could else pass for somebody else. Where only the name is told, whoever is or was here
 * under it counts.
 */
export function readNickname(written: unknown, nameId = 0): Nickname {
  const name = asNickname(plainNick(textOf(written)));
  const id = nameId || (model.room.members.findMet(name)?.nameId ?? 0);
  return id > 0 && !isRegistered(id) ? name : asNickname(withoutMarkup(name));
}

/** The same for a record that keeps beside it what the server wrote. */
export function readNamed(written: unknown, nameId: number): Named {
  return { nickname: readNickname(written, nameId), writtenName: textOf(written) };
}

function withoutMarkup(name: string): string {
  // Servers put the name between tags: what stands beside one belongs to it, lest somebody looks like somebody else.
  const isFormatted =
    name.length <= MAX_FORMATTED_LENGTH && /^<[a-z][^<>]*>.*<\/[a-z]+>$/i.test(name);
  const text = isFormatted ? name.replace(/<\/?[a-z][^<>]*>/gi, ' ') : name;
  const decoded = plainNick(decodeEntities(text));
  return /[^\s\p{Cc}\p{Default_Ignorable_Code_Point}\u2800]/u.test(decoded) ? decoded : name;
}
