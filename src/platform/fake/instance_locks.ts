import type { InstanceLocks } from '../instance_locks';
import { settle } from './settle';

type Claim = NonNullable<Parameters<InstanceLocks['claim']>[1]>;

/** The test plays the other copies of the app. */
export class FakeInstanceLocks implements InstanceLocks {
  /** Names that another copy has. */
  readonly elsewhere = new Set<string>();
  /** Names that this copy has. */
  readonly here = new Map<string, Claim>();

  async claim(name: string, claim: Claim = {}) {
    // What is just being given back can be had a moment later.
    if (this.here.has(name) && !claim.onlyIfFree) await settle();
    if (this.here.has(name) || (this.elsewhere.has(name) && !claim.takesOver)) return null;
    this.elsewhere.delete(name);
    this.here.set(name, claim);
    return () => {
      if (this.here.get(name) === claim) this.here.delete(name);
    };
  }

  /** Another copy takes over whatever this one has; by force when this one has slept meanwhile. */
  takeAll({ byForce = false } = {}): void {
    for (const [name, { onLost }] of this.here) {
      this.elsewhere.add(name);
      if (byForce) this.here.delete(name);
      onLost?.(byForce);
    }
  }

  async hearLosses(): Promise<void> {}
}
