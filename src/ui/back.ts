type BackHandler = () => void;

const handlers: BackHandler[] = [];
let guarded = false;
let skipNext = false;
let syncing = false;

/**
 * Answers the phone's back key: the newest handler gets it. Returns the function that takes the
 * handler away again. Without any handler the browser leaves the app, as its user expects.
 */
export function onBack(handler: BackHandler): () => void {
  handlers.push(handler);
  sync();
  return () => {
    const index = handlers.lastIndexOf(handler);
    if (index >= 0) handlers.splice(index, 1);
    sync();
  };
}

/**
 * One entry of the browser's history stands for everything there is to go back from. It is put
 * there and taken away after the current changes, so that one dialog may follow another.
 */
function sync(): void {
  if (syncing) return;
  syncing = true;
  setTimeout(() => {
    syncing = false;
    if (handlers.length > 0 && !guarded) {
      guarded = true;
      history.pushState(null, '');
    } else if (handlers.length === 0 && guarded) {
      guarded = false;
      skipNext = true;
      history.back();
    }
  });
}

/** Listens to the back key from now on. */
export function startBackKey(): void {
  window.addEventListener('popstate', () => {
    if (skipNext) {
      skipNext = false;
      sync();
      return;
    }
    guarded = false;
    handlers.at(-1)?.();
    sync();
  });
}
