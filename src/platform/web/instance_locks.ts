import type { InstanceLocks } from '../instance_locks';

type Claim = NonNullable<Parameters<InstanceLocks['claim']>[1]>;

/** What was just given back, or belonged to a page that has closed, may be held for a moment. */
const RELEASE_TIMEOUT_MS = 1000;
/** How long a copy may take to give a name back. */
const HANDOVER_TIMEOUT_MS = 2000;

/** What one copy asks of the others. */
interface HandoverRequest {
  readonly name: string;
  /** From then on it doesn't wait any more. */
  readonly until: number;
}

/** Browsers let go of the locks of a page that has gone, however it went. */
export class WebInstanceLocks implements InstanceLocks {
  private readonly otherCopies = new BroadcastChannel('copies');
  private readonly claims = new Map<string, Claim>();

  constructor() {
    this.otherCopies.onmessage = ({ data: { name, until } }: MessageEvent<HandoverRequest>) => {
      // Who hears it late has slept, and lost the name already.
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

  async hearLosses(): Promise<void> {
    // The browser answers in order.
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
    // A phone that is busy may have had no time for the answer.
    requestLock(name, { ifAvailable: true }, claim)
  );
}

/** Resolves with the function that ends the lock, or with null when it cannot be had. */
function requestLock(
  name: string,
  options: LockOptions,
  { onLost }: Claim,
): Promise<(() => void) | null> {
  const locks: LockManager | undefined = navigator.locks;
  return new Promise((resolve) => {
    // Without encryption, or with blocked storage, there are none: every copy gets what it wants.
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
