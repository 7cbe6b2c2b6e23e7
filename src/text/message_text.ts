import type { PrivateMessage, PublicMessage, Reply } from '../model/lines';
import { decodeNickname } from './decode_nickname';
import { tryDecodeUri } from './decode_uri';
import { attributesOf, tokenizeHtml } from './html_tokenizer';
import { type Markup, parseMarkup } from './markup';
import { isOldProtocolText } from './message_markup';
import { plainTextWithSmiles } from './plain_text';

/** The parsed content of a member's message. */
interface MessageText {
  readonly text: Markup;
  readonly reply: Reply | null;
}

/**
 * Parses a reply from an older client: the first line consists of an arrow, the name, a colon and
 * the quoted text, and the new text follows below.
 */
function arrowReply(html: string): { reply: Reply; answer: string } | null {
  const [start, nick = ''] = /^\s*↪\s*([^:]{1,64}):\s*/.exec(html) ?? [];
  if (start === undefined) return null;
  const rest = html.slice(start.length);
  const lineEnd = /<br\s*\/?>|\n/i.exec(rest);
  if (!lineEnd) return null;
  const name = decodeNickname(plainTextWithSmiles(nick));
  const text = plainTextWithSmiles(rest.slice(0, lineEnd.index));
  if (!name && !text) return null;
  return { reply: { name, text }, answer: rest.slice(lineEnd.index + lineEnd[0].length) };
}

/** Parses a quoted message in a `<kq-reply>` tag. */
function taggedReply(html: string): Reply | null {
  if (!/<kq-reply/i.test(html)) return null;
  for (const piece of tokenizeHtml(html)) {
    if (!('tag' in piece) || piece.tag !== 'kq-reply' || piece.closing) continue;
    const values = attributesOf(piece.attributes);
    const name = decodeNickname(tryDecodeUri(values.get('nick') ?? ''));
    const text = tryDecodeUri(values.get('text') ?? '').trim();
    if (name || text) return { name, text };
  }
  return null;
}

function parseMessage({ body, reply }: PublicMessage | PrivateMessage): MessageText | null {
  if (isOldProtocolText(body)) return null;
  const arrow = arrowReply(body);
  const html = (arrow?.answer ?? body).trim();
  return { text: parseMarkup(html), reply: reply ?? taggedReply(html) ?? arrow?.reply ?? null };
}

const parsedMessages = new WeakMap<PublicMessage | PrivateMessage, MessageText | null>();

/**
 * Returns the parsed text of a message, or null for messages that must not be displayed. Each line
 * is parsed only once.
 */
export function messageText(line: PublicMessage | PrivateMessage): MessageText | null {
  let text = parsedMessages.get(line);
  if (text === undefined) {
    text = parseMessage(line);
    parsedMessages.set(line, text);
  }
  return text;
}
