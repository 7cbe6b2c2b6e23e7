/** Where what the back key closes lies: on the screen that all others lie over, or over all that is open. */
type Layer = 'first screen' | 'on top';

interface BackHandler {
  readonly run: () => void;
  readonly layer: Layer;
}

const handlers: BackHandler[] = [];
/** How many entries of the browser's history stand for handlers; kept in the entries themselves. */
let depth = 0;
let isSyncScheduled = false;
/** Whether the history is on its way to where `sync` sent it. */
let isNavigating = false;
let isLeavingApp = false;

/**
 * Answers the phone's back key: the newest handler gets it. Returns the function that takes the
 * handler away again. Without any handler the browser leaves the app, as its user expects.
 * What belongs to the first screen comes last, also where others lie over it before it is drawn.
 */
export function onBack(run: () => void, layer: Layer = 'on top'): () => void {
  const handler = { run, layer };
  const previous = handlers.findLastIndex((other) => layer === 'on top' || other.layer === layer);
  handlers.splice(previous + 1, 0, handler);
  sync();
  return () => {
    const index = handlers.indexOf(handler);
    if (index >= 0) handlers.splice(index, 1);
    sync();
  };
}

/** Does what the phone's back key does: not every phone has one. */
export function goBack(): void {
  handlers.at(-1)?.run();
}

/** Listens to the back key from now on. */
export function startBackKey(): void {
  depth = depthOf(history.state);
  window.addEventListener('popstate', (event) => {
    const pressed = !isNavigating && depthOf(event.state) < depth;
    isNavigating = false;
    depth = depthOf(event.state);
    if (pressed) goBack();
    sync();
  });
}

/**
 * Closes the app as far as a page can. Resolves when it is still there after a moment; the next
 * back key then leaves it, unless the user goes on using it.
 */
export async function leaveApp(): Promise<void> {
  isLeavingApp = true;
  sync();
  await sleep();
  window.close();
  history.back();
  await sleep();
  window.addEventListener(
    'pointerdown',
    () => {
      isLeavingApp = false;
      sync();
    },
    { once: true, capture: true },
  );
}

/**
 * Starts the app anew, in its newest version. Browsers forget that while they still go back, as from a dialog that
 * was just closed.
 */
export async function restartApp(): Promise<void> {
  for (let checks = 0; (isSyncScheduled || isNavigating) && checks < 20; checks += 1)
    await sleep(50);
  location.reload();
}

/**
 * Gives every handler one entry of the history. One entry for all, put back after each use, would
 * not do: browsers skip entries that a page adds without a touch. It runs after the current
 * changes, so that one dialog may follow another.
 */
function sync(): void {
  if (isSyncScheduled) return;
  isSyncScheduled = true;
  setTimeout(() => {
    isSyncScheduled = false;
    if (isNavigating) return;
    const wanted = isLeavingApp ? 0 : handlers.length;
    while (depth < wanted) {
      depth += 1;
      history.pushState({ depth }, '');
    }
    if (depth > wanted) {
      isNavigating = true;
      history.go(wanted - depth);
    }
  });
}

function depthOf(state: unknown): number {
  return (state as { depth?: number } | null)?.depth ?? 0;
}

function sleep(milliseconds = 300): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
