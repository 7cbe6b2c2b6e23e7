/**
 * What a line's tag can say, as "key:value" entries joined by ";". Values are encoded, so that an
 * address or a nickname can hold any character.
 */
export interface TagEntries {
  /** The server's id of a public message. */
  readonly v2msg?: string;
  /** The server's id of a private message. */
  readonly dm?: string | number;
  /** The own id of a private message, until the server's is known. */
  readonly client?: string;
  readonly dmstatus?: string;
  /** Why an own private message was not sent, in words for the user. */
  readonly notSent?: string;
  readonly media?: string;
  readonly legacy?: 'photo';
  readonly thumb?: string;
  readonly sticker?: string;
  readonly title?: string;
  readonly duration?: string;
  readonly gift?: string;
  readonly giftEvent?: string;
  readonly coins?: number;
  readonly scope?: 'user' | 'room';
  readonly senderId?: number;
  readonly receiverId?: number;
  readonly receiver?: string;
  readonly announce_public?: string;
  readonly room_welcome?: string;
  readonly owner_write_lock?: string;
}

/** Whose action a system line tells of, and how it was sent. */
export interface NoticeEntries {
  readonly sender?: string;
  readonly target?: string;
  readonly event?: string;
  readonly alert?: string;
  readonly admins?: string;
  readonly kind?: string;
}

/** The whole tags of the lines about the connection. */
export const RECONNECTED_TAG = 'v2_reconnected';
export const RECONNECT_LOST_TAG = 'v2_reconnect_lost';

const NOTICE = 'notice:';

/** Encodes any text for a tag or an attribute: quote signs too, and halves of characters are no error. */
export function encodeValue(text: string): string {
  // Most values are ids, and every message of a busy room has one.
  if (/^[\w.-]*$/.test(text)) return text;
  return encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\ufffd')).replaceAll("'", '%27');
}

/** The encoded text; one that was never encoded is its own value. */
export function decodeValue(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

function write(entries: object, sign: string): string {
  return Object.entries(entries)
    .filter(([, value]) => value !== undefined && value !== '')
    .map(([key, value]) => `${key}${sign}${encodeValue(String(value))}`)
    .join(';');
}

/** The tag with these entries in their order; one that is undefined or "" is left out. */
export function writeTag(entries: TagEntries): string {
  return write(entries, ':');
}

/** The value of an entry, "" when the tag has none. */
export function tagValue(tag: string, key: keyof TagEntries): string {
  const start = `${key}:`;
  const entry = tag.split(';').find((part) => part.startsWith(start));
  return entry ? decodeValue(entry.slice(start.length)) : '';
}

/** The tag with one entry set anew, at its end. */
export function withTagEntry<Key extends keyof TagEntries>(
  tag: string,
  key: Key,
  value: TagEntries[Key],
): string {
  const others = tag.split(';').filter((part) => part !== '' && !part.startsWith(`${key}:`));
  return [...others, writeTag({ [key]: value })].filter((part) => part !== '').join(';');
}

/** The tag of a notice, "" when nothing is known about it. */
export function writeNoticeTag(entries: NoticeEntries): string {
  const pairs = write(entries, '=');
  return pairs && NOTICE + pairs;
}

/** What a notice's tag says; nothing for any other tag. A later pair counts more than an earlier. */
export function readNoticeTag(tag: string): NoticeEntries {
  const trimmed = tag.trim();
  if (!trimmed.startsWith(NOTICE)) return {};
  const pairs = trimmed
    .slice(NOTICE.length)
    .split(';')
    .map((pair) => /^([^=]+)=(.*)$/s.exec(pair))
    .filter((pair) => pair !== null)
    .map(([, key = '', value = '']) => [key.trim(), decodeValue(value.trim())] as const)
    .filter(([, value]) => value !== '');
  return Object.fromEntries(pairs);
}
