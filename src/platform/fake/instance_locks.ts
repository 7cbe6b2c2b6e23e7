import type { InstanceLocks } from '../instance_locks';
import { settle } from './settle';

type Claim = NonNullable<Parameters<InstanceLocks['claim']>[1]>;

/** The test acts as the other copies of the app. */
export class FakeInstanceLocks implements InstanceLocks {
  /** The names of the locks that another copy holds. */
  readonly elsewhere = new Set<string>();
  /** The names of the locks that this copy holds. */
  readonly here = new Map<string, Claim>();

  async claim(name: string, claim: Claim = {}) {
    // A lock that is being released is available a moment later.
    if (this.here.has(name) && !claim.onlyIfFree) await settle();
    if (this.here.has(name) || (this.elsewhere.has(name) && !claim.takesOver)) return null;
    this.elsewhere.delete(name);
    this.here.set(name, claim);
    return () => {
      if (this.here.get(name) === claim) this.here.delete(name);
    };
  }

  /**
   * Simulates another copy that takes over all locks of this one. It does so by force if this copy was
   * suspended.
   */
  takeAll({ byForce = false } = {}): void {
    for (const [name, { onLost }] of this.here) {
      this.elsewhere.add(name);
      if (byForce) this.here.delete(name);
      onLost?.(byForce);
    }
  }

  async hearLosses(): Promise<void> {}
}
