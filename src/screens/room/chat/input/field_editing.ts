import { letters } from '../../../../text/letters';
import { finalSmileCode } from '../../../../text/smiles';

/** Writes the smile at the cursor, which then stands behind it. */
export function insertSmile(field: HTMLTextAreaElement, smile: number): void {
  const { value, selectionStart: cursor } = field;
  field.setRangeText(codeAfter(value.slice(0, cursor), smile), cursor, cursor, 'end');
  restoreCursor(field);
}

/** Right behind a number its code would be a part of that, as in a time. */
export function codeAfter(text: string, smile: number): string {
  const code = `:${smile}.`;
  return finalSmileCode(text + code) ? code : ` ${code}`;
}

/** Takes away the smile or the character before the cursor. */
export function deleteBackward(field: HTMLTextAreaElement): void {
  const { value, selectionStart: cursor } = field;
  const length = lastLength(value.slice(0, cursor));
  field.setRangeText('', cursor - length, cursor, 'end');
  restoreCursor(field);
}

/** Some browsers put it back to the start once the tap is over that has changed the text. */
function restoreCursor(field: HTMLTextAreaElement): void {
  const { selectionStart: cursor } = field;
  requestAnimationFrame(() => {
    field.setSelectionRange(cursor, cursor);
    showCursor(field);
  });
}

/** Browsers scroll to the cursor only for whoever types: here a copy that ends there tells how far. */
export function showCursor(field: HTMLTextAreaElement): void {
  const copy = field.cloneNode() as HTMLTextAreaElement;
  copy.value = field.value.slice(0, field.selectionStart);
  field.after(copy);
  field.scrollTop = copy.scrollHeight - copy.clientHeight;
  copy.remove();
}

/** How long the text's last smile or character is, however many units it is made of. */
export function lastLength(text: string): number {
  const code = finalSmileCode(text);
  if (code) return code.length;
  // The last line is enough to find it; a long text costs no more than a short one.
  const lastCharacters = text.slice(-64);
  return [...letters.segment(lastCharacters)].at(-1)?.segment.length ?? 0;
}
