/** `first screen` handlers are called only if no screen or dialog on top has a handler. */
type Layer = 'first screen' | 'on top';

interface BackHandler {
  readonly run: () => void;
  readonly layer: Layer;
}

const handlers: BackHandler[] = [];
/** The number of browser history entries that were added for handlers. Each entry also stores its position. */
let depth = 0;
let isSyncScheduled = false;
/** Whether a history navigation started by `sync` is still in progress. */
let isNavigating = false;
let isLeavingApp = false;

/**
 * Registers a handler for the phone's back key, and returns a function that removes it. Only the
 * newest handler is called, but those of the first screen come last, even if they were registered
 * later. Without handlers, the back key leaves the app, as users expect.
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

/** Does the same as the phone's back key, for phones that don't have one. */
export function goBack(): void {
  handlers.at(-1)?.run();
}

/** Starts listening for the back key. */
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
 * Tries to close the app, which browsers don't always allow. If it is still open after a moment,
 * the promise resolves, and the next press of the back key leaves the app, unless the user touches
 * the screen first.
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
 * Reloads the app to start its newest version. Waits for pending history navigation first, for
 * example after a dialog was closed, because browsers would drop the reload.
 */
export async function restartApp(): Promise<void> {
  for (let checks = 0; (isSyncScheduled || isNavigating) && checks < 20; checks += 1)
    await sleep(50);
  location.reload();
}

/**
 * Keeps one browser history entry per handler. Adding a single entry again after each press
 * wouldn't work, because browsers skip entries that a page adds without a user action. Runs with a
 * delay, so that replacing one dialog with another doesn't change the history.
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
