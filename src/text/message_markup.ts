import type { Reply } from '../model/lines';
import { decodeEntities, escapeHtml } from './html_tokenizer';
import { firstOf, isJsonObject, type JsonObject, textOf } from './lenient_json';
import { plainText } from './plain_text';
import { readNickname } from './read_nickname';

function fontSize(value: unknown): number {
  const text = textOf(value);
  const size = text === '' ? Number.NaN : Number(text);
  return Number.isFinite(size) ? Math.round(Math.min(24, Math.max(11, size))) : 15;
}

/** A colour that a message's style may carry: "#" and six digits, black for anything else. */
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

/** The message that this one answers, as what came with it says. */
export function messageReply(extra: JsonObject): Reply | null {
  const repliedTo = findReply(extra) ?? {};
  const name = readNickname(firstOf(repliedTo, 'name', 'nickname'));
  const text = textOf(repliedTo.text).replace(/\s+/g, ' ');
  return name && text ? { name, text } : null;
}

/**
 * A message's text as the HTML that a line holds, in the writer's style. Where neither a style nor
 * an answered message came with it, the text is HTML already.
 */
export function messageMarkup(text: string, extra: JsonObject): string {
  const { style } = extra;
  if (isJsonObject(style)) return styled(escapeHtml(text), style);
  return isHtml(extra) ? text : escapeHtml(text);
}

function isHtml(extra: JsonObject): boolean {
  return !isJsonObject(extra.style) && !findReply(extra);
}

/** What the message says, however it looks. */
export function messageWords(text: string, extra: JsonObject): string {
  return isHtml(extra) ? plainText(text) : text;
}

/** Frames of the old text protocol reach the chat as messages; nobody should see them. */
export function isOldProtocolText(html: string): boolean {
  // Nearly every message has none of the marks and is not read any further.
  if (!/Sfile|\(@\)|\(00\)/.test(html)) return false;
  const start = plainText(html);
  // Some of its marks look like tags.
  const frame = decodeEntities(html);
  const contains = (mark: string) => frame.includes(mark);
  return (
    (start.startsWith('**') && contains('<Mv(@)Mv>')) ||
    (start.startsWith('*') && contains('*Sfile*')) ||
    (contains('Se(00)nD') && contains('fi(00)le')) ||
    (contains('<Mv(@)Mv>') && contains('Sfile'))
  );
}
