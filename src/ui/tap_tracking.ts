/** Touches that last longer are not taps. */
const MAX_TAP_MS = 800;
/** Browsers fire the click event within this time after the finger is lifted. */
const CLICK_DELAY_MS = 150;

const pendingMoves = new Set<() => void>();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Delays a layout change while the user is tapping, so that nothing moves under the finger. */
export function afterTap(move: () => void): void {
  pendingMoves.add(move);
  if (timer === undefined) runMovesIn(CLICK_DELAY_MS);
}

/** Starts tracking taps. */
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
