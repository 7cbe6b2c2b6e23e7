interface Claim {
  /**
   * Whether to ask the copy that holds the lock to release it, and to take the lock by force if that
   * copy doesn't respond.
   */
  readonly takesOver?: boolean;
  /** Whether to give up immediately if another claim holds the lock or is waiting for it. */
  readonly onlyIfFree?: boolean;
  /**
   * Called when another copy requests the lock and waits briefly for this copy to release it. If
   * `isTaken` is true, the other copy has already taken the lock.
   */
  readonly onLost?: (isTaken: boolean) => void;
}

/**
 * Named locks for things that only one copy of the app may do at a time. The app can be open several
 * times on one device: in tabs, in windows and as an installed app.
 */
export interface InstanceLocks {
  /**
   * Resolves with a function that releases the lock, or with null if another claim holds it, even one
   * made by this copy.
   */
  claim(name: string, claim?: Claim): Promise<(() => void) | null>;
  /**
   * Resolves once this copy has been notified of all locks that it has lost. A copy that was suspended
   * is notified late.
   */
  awaitLossNotifications(): Promise<void>;
}
