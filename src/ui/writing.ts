const UNTYPED = 'checkbox radio color range file'.split(' ');

/**
 * A phone's keyboard covers half of the screen. While somebody writes with so little left, whatever
 * has `data-gives-way` goes, as the theme says, and the field stays in sight with its label.
 */
export function makeRoomForWriting(): void {
  let settling: ReturnType<typeof setTimeout> | undefined;
  const follow = () => {
    clearTimeout(settling);
    // Nothing may move below a finger that is just tapping.
    settling = setTimeout(update, 150);
  };
  document.addEventListener('focusin', follow);
  document.addEventListener('focusout', follow);
  window.addEventListener('resize', update);
}

function update(): void {
  const field = document.activeElement;
  const isWritten =
    field instanceof HTMLTextAreaElement ||
    (field instanceof HTMLInputElement && !UNTYPED.includes(field.type));
  document.documentElement.toggleAttribute('data-writing', isWritten);
  if (!isWritten) return;
  for (const part of [...(field.labels ?? []), field]) part.scrollIntoView({ block: 'nearest' });
}
