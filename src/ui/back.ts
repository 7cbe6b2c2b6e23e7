/** Where what the back key closes lies: on the screen that all others lie over, or over all that is open. */
type Layer = 'first screen' | 'on top';

interface BackHandler {
  readonly run: () => void;
  readonly layer: Layer;
}

const handlers: BackHandler[] = [];
/** How many entries of the browser's history stand for handlers; kept in the entries themselves. */
let depth = 0;
let syncing = false;
/** Whether the history is on its way to where `sync` sent it. */
let travelling = false;
let leaving = false;

/**
 * Answers the phone's back key: the newest handler gets it. Returns the function that takes the
 * handler away again. Without any handler the browser leaves the app, as its user expects.
 * What belongs to the first screen comes last, also where others lie over it before it is drawn.
 */
export function onBack(run: () => void, layer: Layer = 'on top'): () => void {
  const handler = { run, layer };
  const before = handlers.findLastIndex((other) => layer === 'on top' || other.layer === layer);
  handlers.splice(before + 1, 0, handler);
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
    const pressed = !travelling && depthOf(event.state) < depth;
    travelling = false;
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
  leaving = true;
  sync();
  await moment();
  window.close();
  history.back();
  await moment();
  window.addEventListener(
    'pointerdown',
    () => {
      leaving = false;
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
  for (let waits = 0; (syncing || travelling) && waits < 20; waits += 1) await moment(50);
  location.reload();
}

/**
 * Gives every handler one entry of the history. One entry for all, put back after each use, would
 * not do: browsers skip entries that a page adds without a touch. It runs after the current
 * changes, so that one dialog may follow another.
 */
function sync(): void {
  if (syncing) return;
  syncing = true;
  setTimeout(() => {
    syncing = false;
    if (travelling) return;
    const wanted = leaving ? 0 : handlers.length;
    while (depth < wanted) {
      depth += 1;
      history.pushState({ depth }, '');
    }
    if (depth > wanted) {
      travelling = true;
      history.go(wanted - depth);
    }
  });
}

function depthOf(state: unknown): number {
  return (state as { depth?: number } | null)?.depth ?? 0;
}

function moment(milliseconds = 300): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
