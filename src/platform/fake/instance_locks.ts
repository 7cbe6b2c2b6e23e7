import type { InstanceLocks } from '../instance_locks';
import { settle } from './settle';

type Claim = NonNullable<Parameters<InstanceLocks['claim']>[1]>;

/** Locks for which the test acts as the other copies of the app. */
export class FakeInstanceLocks implements InstanceLocks {
  /** The names of the locks that another copy holds. */
  readonly heldElsewhere = new Set<string>();
  /** The names of the locks that this copy holds. */
  readonly heldHere = new Map<string, Claim>();

  async claim(name: string, claim: Claim = {}) {
    // A lock that is being released is available a moment later.
    if (this.heldHere.has(name) && !claim.onlyIfFree) await settle();
    if (this.heldHere.has(name) || (this.heldElsewhere.has(name) && !claim.takesOver)) return null;
    this.heldElsewhere.delete(name);
    this.heldHere.set(name, claim);
    return () => {
      if (this.heldHere.get(name) === claim) this.heldHere.delete(name);
    };
  }

  /**
   * Simulates that another copy takes over all locks held by this one. `byForce` simulates that this
   * copy was suspended and couldn't release them.
   */
  loseAll({ byForce = false } = {}): void {
    for (const [name, { onLost }] of this.heldHere) {
      this.heldElsewhere.add(name);
      if (byForce) this.heldHere.delete(name);
      onLost?.(byForce);
    }
  }

  async awaitLossNotifications(): Promise<void> {}
}
