import type { PrivateLine, PublicLine } from '../model/lines';
import { Functions, plainLine } from './functions';
import { htmlPieces } from './html_pieces';
import { type Markup, parseMarkup } from './markup';
import { perRow } from './row_memory';
import { readNoticeTag } from './tags';

/** A line in which the room tells something, as it is drawn. */
export interface SystemLine {
  readonly body: Markup;
  /** The same on one line without its markup: for copying, comparing and showing who is named. */
  readonly plain: string;
  /** Who did what the line tells, "" when unknown. */
  readonly actor: string;
  readonly target: string;
  /** The names that stand out in the plain text. */
  readonly names: readonly string[];
  /** Set when somebody came or left, and who. */
  readonly presence: { readonly name: string; readonly joined: boolean } | null;
  readonly alertUsers: boolean;
  readonly adminsOnly: boolean;
  readonly serverNotice: boolean;
}

// What the server writes, whatever language the app speaks.
export const JOINED_WORDS = 'انضم للغرفة';
export const LEFT_WORDS = 'غادر الغرفة';

/** A line tells of a few people with short names; whatever else is marked is no name. */
const MAX_NAMES = 8;
const LONGEST_NAME = 64;

/** The names that a line's writer set in bold. */
function boldNames(html: string): readonly string[] {
  const names: string[] = [];
  let name: string | null = null;
  for (const piece of htmlPieces(html)) {
    if ('text' in piece) {
      if (name !== null) name += piece.text;
    } else if (piece.tag === 'b' && !piece.closing) name ??= '';
    else if (piece.tag === 'b' && name !== null) {
      names.push(Functions.removeHtml(name).replace(/\s+/g, ' '));
      name = null;
      if (names.length === MAX_NAMES) break;
    }
  }
  return names.filter((found) => found !== '' && found.length <= LONGEST_NAME);
}

function presenceOf(plain: string): SystemLine['presence'] {
  for (const words of [JOINED_WORDS, LEFT_WORDS]) {
    if (plain.endsWith(` ${words}`)) {
      return { name: plain.slice(0, -words.length).trim(), joined: words === JOINED_WORDS };
    }
  }
  return null;
}

interface Told {
  readonly type: string;
  readonly html: string;
  readonly tag: string;
  readonly alert: boolean;
  /** The member who wrote the line, "" when the room did. */
  readonly writer: string;
}

function toldBy(line: PublicLine | PrivateLine): Told {
  if (!('Pup_Name' in line)) {
    const { Pri_Type: type, Pri_Name: html, Pri_Tag: tag, Pri_CLTP } = line;
    return { type, html, tag, alert: Pri_CLTP === '1', writer: '' };
  }
  const { Pup_Type: type, Pup_Name, Pup_Msg, Pup_Tag: tag, Pup_CLTP } = line;
  // A notice that a member sent has the columns of a message.
  return Pup_Msg
    ? { type, html: Pup_Msg, tag, alert: false, writer: Pup_Name.trim() }
    : { type, html: Pup_Name, tag, alert: Pup_CLTP.trim() === '1', writer: '' };
}

function readSystemLine(line: PublicLine | PrivateLine): SystemLine {
  const { type, html, tag, alert, writer } = toldBy(line);
  const plain = plainLine(html);
  // What people write may end like a coming or leaving, and is none.
  const presence = type === 'MsgPublic' || type === 'Warn' ? null : presenceOf(plain);
  const notice = readNoticeTag(tag);
  const bold = boldNames(html);
  const actor = notice.sender?.trim() || writer || bold[0] || presence?.name || '';
  const target = notice.target?.trim() ?? '';
  return {
    body: parseMarkup(html),
    plain,
    actor,
    target,
    names: [...new Set([...bold, actor, target])].filter((name) => name !== ''),
    presence,
    alertUsers: notice.alert === undefined ? alert : notice.alert === '1',
    adminsOnly:
      notice.kind === 'admins' ||
      (notice.admins === undefined ? type === 'MsgPrivate' : notice.admins === '1'),
    serverNotice: type === 'MsgServer' || notice.kind === 'server',
  };
}

/** What a system line shows. Each line is read once. */
export const systemLineOf = perRow((line: PublicLine | PrivateLine) => {
  const { type, html, tag, writer } = toldBy(line);
  return [type, html, tag, writer];
}, readSystemLine);

/** Cuts a text at the names in it, so that they can stand out; the odd pieces are the names. */
export function splitAtNames(text: string, names: readonly string[]): readonly string[] {
  if (names.length === 0) return [text];
  const longestFirst = [...names].sort((a, b) => b.length - a.length);
  const literal = longestFirst.map((name) => name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'));
  return text.split(new RegExp(`(${literal.join('|')})`));
}
