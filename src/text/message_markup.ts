import type { Reply } from '../model/lines';
import { decodeNickname } from './decode_nickname';
import { limitFontSize } from './font_size';
import { decodeEntities, escapeHtml } from './html_tokenizer';
import { firstOf, isJsonObject, type JsonObject, textOf } from './lenient_json';
import { plainText } from './plain_text';

function fontSize(value: unknown): number {
  const text = textOf(value);
  const size = text === '' ? Number.NaN : Number(text);
  return Number.isFinite(size) ? Math.round(limitFontSize(size)) : 15;
}

/** The text color from a message's style, as "#" and six digits; black if it is invalid. */
export function messageColor(style: JsonObject): string {
  const color = textOf(style.color).toUpperCase();
  return /^#[0-9A-F]{6}$/.test(color) ? color : '#000000';
}

function isOn(value: unknown): boolean {
  return value === true || textOf(value) === '1';
}

function styled(html: string, style: JsonObject): string {
  const bold = isOn(style.bold) ? `<B>${html}</B>` : html;
  const italic = isOn(style.italic) ? `<I>${bold}</I>` : bold;
  const size = fontSize(firstOf(style, 'size', 'fontSize', 'font_size'));
  return `<font size='${size}px' color='${messageColor(style)}'>${italic}</font>`;
}

function findReply(extra: JsonObject): JsonObject | undefined {
  return [extra.replyTo, extra.reply_to].find(isJsonObject);
}

/** The quoted message from the extra data of a message; null if the message isn't a reply. */
export function messageReply(extra: JsonObject): Reply | null {
  const repliedTo = findReply(extra);
  if (!repliedTo) return null;
  const name = decodeNickname(firstOf(repliedTo, 'name', 'nickname'));
  const text = textOf(repliedTo.text).replace(/\s+/g, ' ');
  return name && text ? { name, text } : null;
}

/**
 * Converts a message to HTML in the sender's style. If the extra data contains neither a style nor
 * a quoted message, the text is already HTML.
 */
export function messageMarkup(text: string, extra: JsonObject): string {
  const { style } = extra;
  if (isJsonObject(style)) return styled(escapeHtml(text), style);
  return isHtml(extra) ? text : escapeHtml(text);
}

function isHtml(extra: JsonObject): boolean {
  return !isJsonObject(extra.style) && !findReply(extra);
}

export function messagePlainText(text: string, extra: JsonObject): string {
  return isHtml(extra) ? plainText(text) : text;
}

/**
 * Whether the message is a frame of the old text protocol. Some of these frames arrive as chat
 * messages, but must not be displayed.
 */
export function isOldProtocolText(html: string): boolean {
  // Fast path for almost all messages.
  if (!/Sfile|\(@\)|\(00\)/.test(html)) return false;
  const start = plainText(html);
  // Some of the protocol's markers look like tags, which `plainText` removes.
  const frame = decodeEntities(html);
  const contains = (mark: string) => frame.includes(mark);
  return (
    (start.startsWith('**') && contains('<Mv(@)Mv>')) ||
    (start.startsWith('*') && contains('*Sfile*')) ||
    (contains('Se(00)nD') && contains('fi(00)le')) ||
    (contains('<Mv(@)Mv>') && contains('Sfile'))
  );
}
