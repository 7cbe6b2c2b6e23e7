/** `first screen` handlers belong to the bottom screen, below all other screens and dialogs. */
type Layer = 'first screen' | 'on top';

interface BackHandler {
  readonly run: () => void;
  readonly layer: Layer;
}

const handlers: BackHandler[] = [];
/** The number of browser history entries that stand for handlers; also stored in the entries themselves. */
let depth = 0;
let isSyncScheduled = false;
/** Whether a history navigation started by `sync` is still in progress. */
let isNavigating = false;
let isLeavingApp = false;

/**
 * Registers a handler for the phone's back key, which calls only the newest handler. Returns the
 * function that removes it. Without handlers the browser leaves the app, as users expect. Handlers
 * of the first screen are called last, even if they are registered after those of screens on top of
 * it.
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

/** Does the same as the phone's back key, which not every phone has. */
export function goBack(): void {
  handlers.at(-1)?.run();
}

/** Starts listening to the back key. */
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
 * Closes the app, as far as a page can. If it is still open after a moment, the promise resolves,
 * and the next press of the back key leaves the app, unless the user touches the screen first.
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
 * Reloads the app in its newest version. First waits for pending history navigation, such as after
 * closing a dialog, because browsers would drop the reload.
 */
export async function restartApp(): Promise<void> {
  for (let checks = 0; (isSyncScheduled || isNavigating) && checks < 20; checks += 1)
    await sleep(50);
  location.reload();
}

/**
 * Keeps one browser history entry for each handler. A single entry that is added again after each
 * use wouldn't work: browsers skip entries that a page adds without a user action. Runs after the
 * current changes, so that one dialog can replace another.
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
