import { stripBidiControls } from './bidi';

/** A stretch of text as written (entities and all), or a tag with what stands in it. */
type HtmlPiece =
  | { readonly text: string }
  | { readonly tag: string; readonly closing: boolean; readonly attributes: string };

/**
 * Cuts HTML into tags and the text between them, in one pass over the input. A "<" that opens no
 * tag, as in "I <3 you", is text.
 */
export function* tokenizeHtml(html: string): Generator<HtmlPiece> {
  let textStart = 0;
  let open = html.indexOf('<');
  while (open !== -1) {
    if (!/[a-z/!?]/i.test(html.charAt(open + 1))) {
      open = html.indexOf('<', open + 1);
      continue;
    }
    const close = html.indexOf('>', open);
    if (close === -1) break;
    if (textStart < open) yield { text: html.slice(textStart, open) };
    const inside = html.slice(open + 1, close);
    const name = /^\/?[a-z][a-z0-9-]*/i.exec(inside)?.[0] ?? '';
    const closing = name.startsWith('/');
    yield {
      tag: name.slice(closing ? 1 : 0).toLowerCase(),
      closing,
      attributes: inside.slice(name.length),
    };
    textStart = close + 1;
    open = html.indexOf('<', textStart);
  }
  if (textStart < html.length) yield { text: html.slice(textStart) };
}

// The lookbehind lets a long word be tried once, not once a letter.
const ATTRIBUTE = /(?<![\w-])([\w-]+)\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"']+))/g;

/** The values of a tag's attributes by their names in lower case; the first of a name counts. */
export function attributesOf(text: string): ReadonlyMap<string, string> {
  const values = new Map<string, string>();
  for (const [, name = '', double, single, bare] of text.matchAll(ATTRIBUTE)) {
    const key = name.toLowerCase();
    if (!values.has(key)) values.set(key, double ?? single ?? bare ?? '');
  }
  return values;
}

const ENTITIES: Readonly<Record<string, string>> = {
  '&nbsp;': ' ',
  '&lt;': '<',
  '&gt;': '>',
  '&amp;': '&',
  '&quot;': '"',
  '&#39;': "'",
};

/** Knows all signs that have a name or a number in HTML. It reads text and no tags; only a page has it, no worker. */
const entityDecoder = globalThis.document?.createElement('textarea');

function characterOf(entity: string): string {
  if (!entityDecoder) return numericCharacter(entity);
  entityDecoder.innerHTML = entity;
  const character = entityDecoder.value;
  // To a browser "&copyright;" begins with a sign. In people's names nothing turns letters around.
  return character.length > 1 && character.endsWith(';') ? entity : stripBidiControls(character);
}

function numericCharacter(entity: string): string {
  const code = entity.startsWith('&#') ? Number(entity.slice(2, -1).replace(/x/i, '0x')) : 0;
  const isCharacter = code > 31 && code <= 0x10ffff && (code < 0xd800 || code > 0xdfff);
  return isCharacter ? stripBidiControls(String.fromCodePoint(code)) : entity;
}

/** Decodes the entities that lines and names are written with, each once; what is none stays as it is. */
export function decodeEntities(text: string): string {
  return text.replace(
    /&(?:\w+|#\d+|#x[\da-f]+);/gi,
    (entity) => ENTITIES[entity] ?? characterOf(entity),
  );
}

const ESCAPES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** Whoever reads the text as HTML takes nothing in it for a tag; all else stays as it was typed. */
export function withoutTags(text: string): string {
  return text.replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}

/** The HTML that shows exactly this text. Every text that goes into a line passes here. */
export function escapeHtml(text: string): string {
  return text
    .replace(/[&<>"']/g, (character) => ESCAPES[character] ?? character)
    .replace(/\r\n?|\n/g, '<br>');
}
