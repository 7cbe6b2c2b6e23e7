import type { PrivateLine, PublicLine } from '../model/lines';
import { type MemberRow, userNameHexFor } from '../model/members';
import { model } from '../model/model';
import { sameNick } from '../model/nicknames';
import { Functions } from './functions';
import { looksLikeRawLegacyProtocol } from './legacy_view';
import { integerOf } from './lenient';
import { type Markup, parseMarkup, type Reply, safeColorFromHtml } from './markup';
import { perRow } from './row_memory';
import { readStickerBody, type Sticker } from './sticker_body';
import { tagValue } from './tags';

export type MessageMedia =
  | { readonly kind: 'image'; readonly url: string }
  | { readonly kind: 'video'; readonly url: string; readonly thumb: string }
  | ({ readonly kind: 'sticker' } & Sticker);

/** One member's message, public or private, as it is drawn. */
export interface ChatMessage {
  readonly sender: string;
  /** The colour of the sender's rank when the message was written. */
  readonly rankColor: string;
  /** The text's colour where the text itself says no other. */
  readonly color: string;
  readonly body: Markup;
  readonly reply: Reply | null;
  readonly media: MessageMedia | null;
  /** The sender's account tier, "0" to "7". */
  readonly tier: string;
  /** The number of the picture on the avatar, "" for none. */
  readonly badge: string;
  readonly time: string;
  /** The sender's avatar at that time, for when they have left. */
  readonly icon: string;
  readonly photo: string;
}

const DEFAULT_COLOR = '#1C2434';

/** The account tier that a server's value stands for, "0" when it is none. */
export function chatFileTypeForSender(value: string): string {
  const tier = integerOf(value);
  return tier >= 1 && tier <= 7 ? String(tier) : '0';
}

/** A nickname on one line. It is text: what looks like a tag in it belongs to the name. */
export function plainNick(name: string): string {
  return name.replace(/\s+/g, ' ').trim();
}

/** A reply as old clients write it: an arrow, the name, a colon, the quote, and the answer below. */
function arrowReply(html: string): { reply: Reply; answer: string } | null {
  const [start, nick = ''] = /^\s*↪\s*([^:]{1,64}):\s*/.exec(html) ?? [];
  if (start === undefined) return null;
  const rest = html.slice(start.length);
  const lineEnd = /<br\s*\/?>|\n/i.exec(rest);
  if (!lineEnd) return null;
  const [name, text] = [nick, rest.slice(0, lineEnd.index)].map(
    Functions.removeHtmlKeepingClassicEmojis,
  );
  if (!name && !text) return null;
  return {
    reply: { nick: name ?? '', text: text ?? '' },
    answer: rest.slice(lineEnd.index + lineEnd[0].length),
  };
}

function readBody(html: string): Pick<ChatMessage, 'body' | 'reply'> {
  const arrow = arrowReply(html);
  const body = parseMarkup((arrow?.answer ?? html).trim());
  return { body, reply: body.reply ?? arrow?.reply ?? null };
}

type Column =
  'Name' | 'Font' | 'Icon' | 'Color' | 'Msg' | 'Time' | 'Hma' | 'Type' | 'CLTP' | 'Img' | 'Tag';

function column(line: PublicLine | PrivateLine, name: Column): string {
  return 'Pup_Msg' in line ? line[`Pup_${name}` as const] : line[`Pri_${name}` as const];
}

function readMedia(line: PublicLine | PrivateLine): { media: MessageMedia | null; words: string } {
  const [tag, words, url] = [column(line, 'Tag'), column(line, 'Msg'), column(line, 'Img')];
  const kind = tagValue(tag, 'media');
  if (column(line, 'Type') === 'VideoP' || kind === 'video_sticker') {
    const read = readStickerBody(words, tag);
    return { media: { kind: 'sticker', ...read.sticker }, words: read.words };
  }
  if (kind === 'image' || tagValue(tag, 'legacy') === 'photo') {
    return { media: { kind: 'image', url }, words };
  }
  if (kind === 'video') return { media: { kind, url, thumb: tagValue(tag, 'thumb') }, words };
  return { media: null, words };
}

function readMessage(line: PublicLine | PrivateLine): ChatMessage | null {
  if (looksLikeRawLegacyProtocol(column(line, 'Msg'))) return null;
  const { media, words } = readMedia(line);
  const tag = column(line, 'Tag');
  return {
    ...readBody(words),
    media,
    sender: plainNick(column(line, 'Name')),
    rankColor: userNameHexFor(column(line, 'Color'), column(line, 'CLTP')),
    color: safeColorFromHtml(column(line, 'Font')) ?? DEFAULT_COLOR,
    tier: chatFileTypeForSender(column(line, 'Hma')),
    badge: /^[1-7]$/.test(tag) ? tag : '',
    time: column(line, 'Time'),
    icon: column(line, 'Icon'),
    // The picture column holds the medium where there is one, else the sender's photo.
    photo: media === null || media.kind === 'sticker' ? column(line, 'Img') : '',
  };
}

/** What a member's line shows, null for one that nobody should see. Each line is read once. */
export const messageOf = perRow(
  (line: PublicLine | PrivateLine) => [column(line, 'Msg'), column(line, 'Tag')],
  readMessage,
);

/** How the sender of a message looks now. */
export interface SenderVisuals {
  readonly icon: string;
  /** "" for none. Whether photos are shown is the user's setting. */
  readonly photo: string;
  readonly rank: string;
  readonly nameColor: string;
}

/** The look of a sender: as a member of the room, else as oneself, else as the message left it. */
export function senderVisuals(message: ChatMessage, member: MemberRow | undefined): SenderVisuals {
  if (member) {
    return look(member.USicon, member.USimage_url, member.UStype, member.UsColorTp);
  }
  if (sameNick(message.sender, model.MyNickname)) {
    const icon = message.icon || String(model.MyAvatar);
    return look(icon, model.MyImageUrl.trim() || message.photo, model.MyType, model.MyColorTp);
  }
  return look(message.icon, message.photo, '0', '0');
}

function look(icon: string, photo: string, rank: string, colorType: string): SenderVisuals {
  return { icon, photo, rank: rank || '0', nameColor: userNameHexFor(rank, colorType) };
}
