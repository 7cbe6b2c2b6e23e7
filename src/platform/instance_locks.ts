interface Claim {
  /**
   * Asks the copy that holds the lock to release it, and takes the lock by force if that copy doesn't
   * respond.
   */
  readonly takesOver?: boolean;
  /** Yields to all other claims, whether they hold the lock or wait for it. */
  readonly onlyIfFree?: boolean;
  /**
   * Called when another copy wants the lock, and waits briefly for this one to release it. If `isTaken`
   * is true, the other copy has already taken the lock.
   */
  readonly onLost?: (isTaken: boolean) => void;
}

/**
 * The app can be open several times on one device: in tabs, in windows and as the installed app. Named
 * locks protect what only one of these copies may do.
 */
export interface InstanceLocks {
  /**
   * Resolves with a function that releases the lock, or with null if another claim holds it, even one
   * of this copy.
   */
  claim(name: string, claim?: Claim): Promise<(() => void) | null>;
  /**
   * Resolves once this copy has been notified of all locks that it has lost. Copies that were
   * suspended are notified late.
   */
  awaitLossNotifications(): Promise<void>;
}
