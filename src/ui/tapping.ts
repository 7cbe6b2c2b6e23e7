/** No tap takes longer. */
const MAX_TAP_MS = 800;
/** So soon after it the browser has made a click of it. */
const CLICK_DELAY_MS = 150;

const pendingMoves = new Set<() => void>();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Nothing may move below a finger that is just tapping: what moves the screen waits for it. */
export function afterTap(move: () => void): void {
  pendingMoves.add(move);
  if (timer === undefined) runMovesIn(CLICK_DELAY_MS);
}

/** Knows from now on when a finger taps. */
export function followTaps(): void {
  const delayOn = (type: string, ms: number) =>
    window.addEventListener(type, () => runMovesIn(ms), { capture: true });
  delayOn('pointerdown', MAX_TAP_MS);
  delayOn('pointerup', CLICK_DELAY_MS);
  delayOn('pointercancel', CLICK_DELAY_MS);
}

function runMovesIn(ms: number): void {
  clearTimeout(timer);
  timer = setTimeout(() => {
    timer = undefined;
    const moves = [...pendingMoves];
    pendingMoves.clear();
    for (const move of moves) move();
  }, ms);
}
