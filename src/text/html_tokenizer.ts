import { stripBidiControls } from './bidi';

/** A piece of text with its entities still encoded, or a tag. */
type HtmlPiece =
  | { readonly text: string }
  | { readonly tag: string; readonly closing: boolean; readonly attributes: string };

/** Splits HTML into tags and text in a single pass. A "<" that doesn't start a tag, as in "I <3 you", is text. */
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

// The lookbehind prevents the search from starting again at every letter of a long word.
const ATTRIBUTE = /(?<![\w-])([\w-]+)\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"']+))/g;

/** The attributes of a tag by lowercase name. If a name is repeated, the first value counts. */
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

/**
 * Decodes all named and numeric entities, without creating elements from tags. Undefined in
 * workers, which have no document.
 */
const entityDecoder = globalThis.document?.createElement('textarea');
/** Separates the entities in `entityDecoder`. No entity decodes to a text that contains it. */
const SEPARATOR = '<->';

/** Decodes all entities at once. One by one, those of a long message would delay a slow phone noticeably. */
function charactersOf(entities: readonly string[]): readonly string[] {
  if (!entityDecoder) return entities.map(numericCharacter);
  entityDecoder.innerHTML = entities.join(SEPARATOR);
  return entityDecoder.value.split(SEPARATOR).map((character, index) =>
    // Browsers decode "&copyright;" to "©right;", so such text is left as it is. Direction marks are
    // removed: they could reverse the letters of a name.
    character.length > 1 && character.endsWith(';')
      ? entities[index]!
      : stripBidiControls(character),
  );
}

function numericCharacter(entity: string): string {
  const code = entity.startsWith('&#') ? Number(entity.slice(2, -1).replace(/x/i, '0x')) : 0;
  const isCharacter = code > 31 && code <= 0x10ffff && (code < 0xd800 || code > 0xdfff);
  return isCharacter ? stripBidiControls(String.fromCodePoint(code)) : entity;
}

const ENTITY = /&(?:\w+|#\d+|#x[\da-f]+);/gi;

/** The characters of all entities in the text that aren't in `ENTITIES`. */
function rareCharactersIn(text: string): ReadonlyMap<string, string> {
  const rare = [...new Set(text.match(ENTITY))].filter((entity) => !(entity in ENTITIES));
  const characters = charactersOf(rare);
  return new Map(rare.map((entity, index) => [entity, characters[index] ?? entity]));
}

/** Returns a function that decodes the entities in pieces of this text, like `decodeEntities`. */
export function entityDecoderFor(text: string): (piece: string) => string {
  // Only created if needed, since most messages contain no rare entities.
  let rare: ReadonlyMap<string, string> | undefined;
  const rareCharacter = (entity: string) => {
    rare ??= rareCharactersIn(text);
    return rare.get(entity) ?? entity;
  };
  return (piece) => piece.replace(ENTITY, (entity) => ENTITIES[entity] ?? rareCharacter(entity));
}

/** Decodes HTML entities once, and leaves everything else unchanged. */
export function decodeEntities(text: string): string {
  return entityDecoderFor(text)(text);
}

const ESCAPES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
  '\n': '<br>',
  '\r': '<br>',
  '\r\n': '<br>',
};

/** Escapes tags for clients that interpret the text as HTML. Everything else stays as typed. */
export function escapeTags(text: string): string {
  return text.replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}

/** Encodes plain text as HTML. Use it for all text that is inserted into the HTML of a line. */
export function escapeHtml(text: string): string {
  return text.replace(/\r\n|[&<>"'\r\n]/g, (found) => ESCAPES[found] ?? found);
}
