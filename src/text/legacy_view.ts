import { Functions } from './functions';
import { decodeEntities, escapeHtml } from './html_pieces';
import { type Data, firstOf, isMap, textOf } from './lenient';
import { encodeValue } from './tags';

function fontSize(value: unknown): number {
  const size = textOf(value) === '' ? Number.NaN : Number(textOf(value));
  return Number.isFinite(size) ? Math.round(Math.min(24, Math.max(11, size))) : 15;
}

/** A colour that a message's style may carry: "#" and six digits, black for anything else. */
export function messageColor(style: Data): string {
  const color = textOf(style.color).toUpperCase();
  return /^#[0-9A-F]{6}$/.test(color) ? color : '#000000';
}

function isSet(value: unknown): boolean {
  return value === true || textOf(value) === '1';
}

function styled(html: string, style: Data): string {
  const bold = isSet(style.bold) ? `<B>${html}</B>` : html;
  const slanted = isSet(style.italic) ? `<I>${bold}</I>` : bold;
  const size = fontSize(firstOf(style, 'size', 'fontSize', 'font_size'));
  return `<font size='${size}px' color='${messageColor(style)}'>${slanted}</font>`;
}

function replyMark(reply: Data): string {
  const nick = textOf(firstOf(reply, 'name', 'nickname'));
  const text = textOf(reply.text).replace(/\s+/g, ' ');
  if (!nick || !text) return '';
  return `<kq-reply nick="${encodeValue(nick)}" text="${encodeValue(text)}"></kq-reply>`;
}

/**
 * A message's text as the HTML that a line holds, from what came with it: the writer's style and
 * the message answered. Without either the text is HTML already.
 */
export function formatTextForLegacyView(text: string, extra: Data): string {
  const { style } = extra;
  const reply = [extra.replyTo, extra.reply_to].find(isMap);
  if (!isMap(style) && !reply) return text;
  const html = escapeHtml(text);
  return (reply ? replyMark(reply) : '') + (isMap(style) ? styled(html, style) : html);
}

/** Frames of the old text protocol reach the chat as messages; nobody should see them. */
export function looksLikeRawLegacyProtocol(html: string): boolean {
  // Nearly every message has none of the marks and is not read any further.
  if (!/Sfile|\(@\)|\(00\)/.test(html)) return false;
  const start = Functions.removeHtml(html);
  // Some of its marks look like tags.
  const frame = decodeEntities(html);
  const has = (mark: string) => frame.includes(mark);
  return (
    (start.startsWith('**') && has('<Mv(@)Mv>')) ||
    (start.startsWith('*') && has('*Sfile*')) ||
    (has('Se(00)nD') && has('fi(00)le')) ||
    (has('<Mv(@)Mv>') && has('Sfile'))
  );
}
