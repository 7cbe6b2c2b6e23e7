import { letterSegmenter } from '../../../../text/letter_segmenter';
import { finalSmileCode } from '../../../../text/smiles';

/** Inserts the smile's code at the cursor and moves the cursor after it. */
export function insertSmile(field: HTMLTextAreaElement, smile: number): void {
  const { value, selectionStart: cursor } = field;
  field.setRangeText(smileCodeToInsert(value.slice(0, cursor), smile), cursor, cursor, 'end');
  restoreCursor(field);
}

/**
 * The code to insert for a smile at the end of a text. After a number, it starts with a space:
 * otherwise it would be read as part of a time, such as "10:30.".
 */
export function smileCodeToInsert(text: string, smile: number): string {
  const code = `:${smile}.`;
  return finalSmileCode(text + code) ? code : ` ${code}`;
}

/** Deletes the smile or character before the cursor. */
export function deleteBackward(field: HTMLTextAreaElement): void {
  const { value, selectionStart: cursor } = field;
  const length = lastCharacterLength(value.slice(0, cursor));
  field.setRangeText('', cursor - length, cursor, 'end');
  restoreCursor(field);
}

/**
 * Sets the cursor again in the next frame, because some browsers move it to the start after the tap
 * that has changed the text.
 */
function restoreCursor(field: HTMLTextAreaElement): void {
  const { selectionStart: cursor, value } = field;
  requestAnimationFrame(() => {
    // The user is already typing.
    if (field.value !== value) return;
    field.setSelectionRange(cursor, cursor);
    scrollToCursor(field);
  });
}

/**
 * Scrolls the field to the cursor, which browsers do only while the user is typing. The cursor's
 * position is measured in a copy of the field that contains only the text before the cursor.
 */
export function scrollToCursor(field: HTMLTextAreaElement): void {
  const copy = field.cloneNode() as HTMLTextAreaElement;
  copy.value = field.value.slice(0, field.selectionStart);
  field.after(copy);
  field.scrollTop = copy.scrollHeight - copy.clientHeight;
  copy.remove();
}

/** The length of the text's last smile or character, in UTF-16 code units. */
export function lastCharacterLength(text: string): number {
  const code = finalSmileCode(text);
  if (code) return code.length;
  // Segments only the end of the text, so that long texts don't take longer than short ones.
  const lastCharacters = text.slice(-64);
  return [...letterSegmenter.segment(lastCharacters)].at(-1)?.segment.length ?? 0;
}
