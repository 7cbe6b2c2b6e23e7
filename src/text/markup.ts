import { limitFontSize, MAX_FONT_SIZE } from './font_size';
import { attributesOf, entityDecoderFor, tokenizeHtml } from './html_tokenizer';
import { isAnimatedSmile, isSmile, type Smile, splitSmiles } from './smiles';

export interface RunStyle {
  readonly bold: boolean;
  readonly italic: boolean;
  readonly underline: boolean;
  /** A CSS color; undefined for the surrounding color. */
  readonly color?: string;
  /** In pixels. */
  readonly size?: number;
}

interface TextRun {
  /** Line breaks are "\n". */
  text: string;
  readonly style: RunStyle;
}

/**
 * The content of a chat line, reduced from HTML written by other people to what may be displayed. A
 * flat list, so that deeply nested tags can't cause a stack overflow.
 */
export type Markup = readonly (TextRun | Smile)[];

/**
 * The maximum number of runs (pieces of text with the same style) in a line. Nobody writes as many
 * by hand. Further text is appended to the last run, and loses its own style.
 */
const MAX_RUNS = 300;

/**
 * Images are the slowest content to display on a phone. A line with this many smiles still appears
 * almost as fast as a long text. Further smiles are replaced by "…".
 */
const MAX_SMILES = 50;

/** The length of a message before it is expanded; slightly more than fits in the collapsed view. */
const FOLDED_SIZE = { letters: 1200, lines: 15 };

const PLAIN_STYLE: RunStyle = { bold: false, italic: false, underline: false };

/** Reads a color attribute with 3, 6 or 8 digits. With 8 digits, the alpha value comes first. */
function safeColorFromHtml(text: string): string | undefined {
  const digits = text.trim().replace(/^#/, '');
  if (!/^(?:[0-9a-f]{3}|[0-9a-f]{6}|[0-9a-f]{8})$/i.test(digits)) return undefined;
  if (digits.length === 3) return `#${digits.replace(/./g, '$&$&')}`;
  return `#${digits.length === 8 ? digits.slice(2) + digits.slice(0, 2) : digits}`;
}

/**
 * Limits the value of a size attribute to a readable range. Values above `MAX_FONT_SIZE` use a finer
 * scale, and are converted first.
 */
function safeSize(text: string): number | undefined {
  const size = Number.parseInt(text, 10);
  if (!(size > 0)) return undefined;
  return limitFontSize(size > MAX_FONT_SIZE ? size / 2.2 : size);
}

class RunWriter {
  private readonly runs: (TextRun | Smile)[] = [];
  private readonly openTags = { b: 0, i: 0, u: 0 };
  private readonly fonts: Pick<RunStyle, 'color' | 'size'>[] = [];
  private style = PLAIN_STYLE;
  private atLineStart = true;
  private isLineBreakDue = false;
  private smileCount = 0;
  /** Whether omitted smiles have been replaced by "…", and no text has followed since. */
  private hasEllipsis = false;

  text(text: string): void {
    for (const piece of splitSmiles(text)) {
      if (typeof piece === 'string') this.plain(piece);
      else if (this.smileCount < MAX_SMILES && this.runs.length < MAX_RUNS) this.smile(piece);
      else this.writeEllipsis();
    }
  }

  private writeEllipsis(): void {
    if (!this.hasEllipsis) this.plain('…');
    this.hasEllipsis = true;
  }

  smile(smile: Smile): void {
    this.writeDueLineBreak();
    this.runs.push(smile);
    this.smileCount += 1;
    this.atLineStart = false;
  }

  plain(text: string): void {
    const isBlank = text.trim() === '';
    if (this.runs.length === 0 && isBlank) return;
    this.hasEllipsis &&= isBlank;
    this.writeDueLineBreak();
    const last = this.runs.at(-1);
    const isFull = this.runs.length >= MAX_RUNS;
    if (last && 'style' in last && (isFull || last.style === this.style)) last.text += text;
    else this.runs.push({ text, style: this.style });
    this.atLineStart = text.endsWith('\n');
  }

  /** Starts a new line before the next content, if there is any. */
  paragraph(): void {
    this.isLineBreakDue = !this.atLineStart;
  }

  toggleStyle(tag: 'b' | 'i' | 'u', closing: boolean): void {
    this.openTags[tag] = Math.max(0, this.openTags[tag] + (closing ? -1 : 1));
    this.updateStyle();
  }

  font(attributes: string, closing: boolean): void {
    if (closing) this.fonts.pop();
    else {
      const values = attributesOf(attributes);
      const outer = this.fonts.at(-1);
      this.fonts.push({
        color: safeColorFromHtml(values.get('color') ?? '') ?? outer?.color,
        size: safeSize(values.get('size') ?? '') ?? outer?.size,
      });
    }
    this.updateStyle();
  }

  /** Returns the runs, without empty lines at the end. */
  finish(): Markup {
    const last = this.runs.at(-1);
    if (last && 'style' in last) last.text = last.text.trimEnd();
    return this.runs;
  }

  private updateStyle(): void {
    const { b, i, u } = this.openTags;
    this.style = { bold: b > 0, italic: i > 0, underline: u > 0, ...this.fonts.at(-1) };
  }

  private writeDueLineBreak(): void {
    if (!this.isLineBreakDue) return;
    this.isLineBreakDue = false;
    this.plain('\n');
  }
}

function writeImage(
  writer: RunWriter,
  attributes: string,
  decodeEntities: (piece: string) => string,
): void {
  const values = attributesOf(attributes);
  const id = Number(/smil0*(\d{1,3})\.(?:png|gif)/i.exec(values.get('src') ?? '')?.[1]);
  if (isSmile(id)) writer.text(`:${id}.`);
  else writer.text(decodeEntities(values.get('alt') || values.get('data-code') || ''));
}

/** Parses the HTML of a chat line. Tags that aren't allowed are removed, but the text inside them is kept. */
export function parseMarkup(html: string): Markup {
  const writer = new RunWriter();
  const decodeEntities = entityDecoderFor(html);
  for (const piece of tokenizeHtml(html)) {
    if ('text' in piece) {
      writer.text(decodeEntities(piece.text));
      continue;
    }
    const { tag, closing, attributes } = piece;
    if (tag === 'b' || tag === 'i' || tag === 'u') writer.toggleStyle(tag, closing);
    else if (tag === 'font') writer.font(attributes, closing);
    else if (tag === 'br') writer.plain('\n');
    else if (tag === 'p') writer.paragraph();
    else if (tag === 'img') writeImage(writer, attributes, decodeEntities);
  }
  return writer.finish();
}

/**
 * Returns the part of a message that is displayed until the reader expands it, so that a huge
 * message doesn't slow down the chat. Returns the same object if nothing is cut off.
 */
export function foldedMarkup(markup: Markup): Markup {
  let { letters, lines } = FOLDED_SIZE;
  for (const [index, run] of markup.entries()) {
    const rows = run.text.slice(0, letters).split('\n', lines);
    const text = rows.join('\n');
    if (text !== run.text) {
      return [...markup.slice(0, index), ...('smile' in run ? [] : [{ ...run, text }])];
    }
    letters -= text.length;
    lines -= rows.length - 1;
  }
  return markup;
}

/** Splits the markup into lines, because each line has its own text direction. */
export function markupLines(markup: Markup): readonly Markup[] {
  const lines: (TextRun | Smile)[][] = [[]];
  for (const run of markup) {
    if ('smile' in run) {
      lines.at(-1)?.push(run);
      continue;
    }
    for (const [index, text] of run.text.split('\n').entries()) {
      if (index > 0) lines.push([]);
      if (text) lines.at(-1)?.push({ ...run, text });
    }
  }
  return lines;
}

/** Converts plain text, in which only smiles are recognized, not tags. */
export function textToMarkup(text: string): Markup {
  const writer = new RunWriter();
  writer.text(text);
  return writer.finish();
}

/**
 * If a line contains nothing but an animated smile, returns that smile, which is then drawn large.
 * Otherwise returns null.
 */
export function loneAnimatedSmile(markup: Markup): Smile | null {
  const visible = markup.filter((run) => run.text.trim() !== '');
  const [first] = visible;
  if (visible.length !== 1 || !first || !('smile' in first)) return null;
  return isAnimatedSmile(first.smile) ? first : null;
}

/** The plain text of the markup, with smiles as they were typed. */
export function markupToText(markup: Markup): string {
  return markup.map((run) => run.text).join('');
}
