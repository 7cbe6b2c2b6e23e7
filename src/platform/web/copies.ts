import type { Copies } from '../copies';

/** A page that has just closed or let go may still hold its lock for a moment. */
const RELEASE_MS = 400;

/** Browsers let go of the locks of a page that has gone, however it went. */
export class WebCopies implements Copies {
  async claim(
    name: string,
    { takesOver, onLost }: Parameters<Copies['claim']>[1],
  ): Promise<(() => void) | null> {
    if (takesOver) return lock(name, { steal: true }, onLost);
    const release = await lock(name, { ifAvailable: true }, onLost);
    if (release) return release;
    await new Promise((resolve) => setTimeout(resolve, RELEASE_MS));
    return lock(name, { ifAvailable: true }, onLost);
  }
}

/** Resolves with the function that ends the lock, or with null when it cannot be had. */
function lock(
  name: string,
  options: LockOptions,
  onLost: () => void,
): Promise<(() => void) | null> {
  const locks: LockManager | undefined = navigator.locks;
  return new Promise((resolve) => {
    // Pages without encryption have no locks: there every copy gets what it wants.
    if (!locks) return resolve(() => {});
    const hold = (granted: Lock | null) => {
      if (!granted) return resolve(null);
      return new Promise<void>((release) => resolve(release));
    };
    locks.request(name, options, hold).catch(onLost);
  });
}
