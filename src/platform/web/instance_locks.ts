import type { InstanceLocks } from '../instance_locks';

type Claim = NonNullable<Parameters<InstanceLocks['claim']>[1]>;

/**
 * How long to wait for a lock that was just released or belonged to a closed page. The browser may still
 * hold it for a moment.
 */
const RELEASE_TIMEOUT_MS = 1000;
/** How long another copy of the app may take to release a lock. */
const HANDOVER_TIMEOUT_MS = 2000;

/** A request to the other copies of the app to release a lock. */
interface HandoverRequest {
  readonly name: string;
  /** When the sender stops waiting and takes the lock by force. */
  readonly until: number;
}

/**
 * Named locks, based on the browser's own locks. The browser releases them when a page ends, even if it
 * crashes.
 */
export class WebInstanceLocks implements InstanceLocks {
  private readonly otherCopies = new BroadcastChannel('copies');
  private readonly claims = new Map<string, Claim>();

  constructor() {
    this.otherCopies.onmessage = ({ data: { name, until } }: MessageEvent<HandoverRequest>) => {
      // After `until`, the other copy has taken the lock by force. This copy was suspended, and has
      // already lost the lock.
      if (Date.now() < until) this.claims.get(name)?.onLost?.(false);
    };
  }

  async claim(name: string, claim: Claim = {}): Promise<(() => void) | null> {
    const release =
      (await requestLock(name, { ifAvailable: true }, claim)) ??
      (await this.waitForLock(name, claim));
    if (!release) return null;
    this.claims.set(name, claim);
    return () => {
      if (this.claims.get(name) === claim) this.claims.delete(name);
      release();
    };
  }

  async awaitLossNotifications(): Promise<void> {
    // The browser replies in order, so by the time it answers this query it has reported all earlier losses.
    await navigator.locks?.query().catch(() => {});
  }

  private async waitForLock(name: string, claim: Claim): Promise<(() => void) | null> {
    if (claim.onlyIfFree) return null;
    return claim.takesOver ? this.takeOver(name, claim) : waitForRelease(name, claim);
  }

  private async takeOver(name: string, claim: Claim): Promise<(() => void) | null> {
    this.otherCopies.postMessage({ name, until: Date.now() + HANDOVER_TIMEOUT_MS });
    return (
      (await requestLock(name, { signal: AbortSignal.timeout(HANDOVER_TIMEOUT_MS) }, claim)) ??
      requestLock(name, { steal: true }, claim)
    );
  }
}

async function waitForRelease(name: string, claim: Claim): Promise<(() => void) | null> {
  return (
    (await requestLock(name, { signal: AbortSignal.timeout(RELEASE_TIMEOUT_MS) }, claim)) ??
    // On a busy phone, the request may have timed out although the lock is free.
    requestLock(name, { ifAvailable: true }, claim)
  );
}

/**
 * Requests a lock from the browser. Resolves with a function that releases the lock, or with null if it
 * isn't available.
 */
function requestLock(
  name: string,
  options: LockOptions,
  { onLost }: Claim,
): Promise<(() => void) | null> {
  const locks: LockManager | undefined = navigator.locks;
  return new Promise((resolve) => {
    // Browsers offer no locks to pages without TLS or with blocked storage. Every request is then granted.
    const proceedWithoutLock = () => resolve(() => {});
    if (!locks) return proceedWithoutLock();
    let isHeld = false;
    const holdLock = (granted: Lock | null) => {
      if (!granted) return resolve(null);
      isHeld = true;
      return new Promise<void>((release) => resolve(release));
    };
    locks.request(name, options, holdLock).catch(({ name: errorName }: DOMException) => {
      if (isHeld) onLost?.(true);
      else if (errorName === 'SecurityError') proceedWithoutLock();
      else resolve(null);
    });
  });
}
