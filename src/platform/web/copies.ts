import type { Copies } from '../copies';

/** A page that has just closed or let go may still hold its lock for a moment. */
const RELEASE_MS = 400;

/** Browsers let go of the locks of a page that has gone, however it went. */
export class WebCopies implements Copies {
  // Pages without encryption have no locks: there every copy gets what it wants.
  private readonly locks: LockManager | undefined = navigator.locks;

  async claim(
    name: string,
    { takesOver, onLost }: Parameters<Copies['claim']>[1],
  ): Promise<(() => void) | null> {
    const { locks } = this;
    if (!locks) return () => {};
    const how = takesOver ? { steal: true } : { signal: AbortSignal.timeout(RELEASE_MS) };
    return new Promise((resolve) => {
      let isHeld = false;
      const hold = () => {
        isHeld = true;
        return new Promise<void>((release) => resolve(release));
      };
      locks.request(name, how, hold).catch(() => (isHeld ? onLost() : resolve(null)));
    });
  }
}
