/** No tap takes longer. */
const LONGEST_MS = 800;
/** So soon after it the browser has made a click of it. */
const CLICK_MS = 150;

const moves = new Set<() => void>();
let settling: ReturnType<typeof setTimeout> | undefined;

/** Nothing may move below a finger that is just tapping: what moves the screen waits for it. */
export function afterTap(move: () => void): void {
  moves.add(move);
  if (settling === undefined) settleIn(CLICK_MS);
}

/** Knows from now on when a finger taps. */
export function followTaps(): void {
  const follow = (type: string, ms: number) =>
    window.addEventListener(type, () => settleIn(ms), { capture: true });
  follow('pointerdown', LONGEST_MS);
  follow('pointerup', CLICK_MS);
  follow('pointercancel', CLICK_MS);
}

function settleIn(ms: number): void {
  clearTimeout(settling);
  settling = setTimeout(() => {
    settling = undefined;
    const settled = [...moves];
    moves.clear();
    for (const move of settled) move();
  }, ms);
}
