import { model } from '../model/model';
import { isRegistered } from '../model/name_ids';
import { asNickname, type Named, type Nickname } from '../model/nicknames';
import { decodeEntities } from './html_tokenizer';
import { textOf } from './lenient_json';
import { plainNick } from './plain_text';

/** In characters, including the HTML tags around the name. */
const MAX_FORMATTED_LENGTH = 300;

/**
 * Decodes a person's name as received from a server. Servers often send the names of registered
 * users as HTML, with a color for example, or with escaped characters. Guests' names are left as
 * they were typed, because otherwise a guest could pass for somebody else. If the id is missing, it
 * is looked up among the people who are or were in the room.
 */
export function decodeNickname(written: unknown, nameId = 0): Nickname {
  const name = asNickname(plainNick(textOf(written)));
  // Nothing to decode, as in most names.
  if (!/[&<]/.test(name)) return name;
  const id = nameId || (model.room.members.findPresentOrPast(name)?.nameId ?? 0);
  return id > 0 && !isRegistered(id) ? name : asNickname(withoutMarkup(name));
}

/** Like `decodeNickname`, but also returns the original text. */
export function decodeNamed(written: unknown, nameId: number): Named {
  return { nickname: decodeNickname(written, nameId), writtenName: textOf(written) };
}

function withoutMarkup(name: string): string {
  // Servers enclose the whole name in tags. All other tags are part of the name itself: without
  // them, one person could look like another.
  const isFormatted =
    name.length <= MAX_FORMATTED_LENGTH && /^<[a-z][^<>]*>.*<\/[a-z]+>$/i.test(name);
  const text = isFormatted ? name.replace(/<\/?[a-z][^<>]*>/gi, ' ') : name;
  const decoded = plainNick(decodeEntities(text));
  return /[^\s\p{Cc}\p{Default_Ignorable_Code_Point}\u2800]/u.test(decoded) ? decoded : name;
}
