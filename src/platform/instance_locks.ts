interface Claim {
  /** Asks the copy that has the name to give it back, and takes it from one that doesn't answer. */
  readonly takesOver?: boolean;
  /** Stands in nobody's way: what another claim has or waits for is left to it. */
  readonly onlyIfFree?: boolean;
  /**
   * Another copy wants the name: it waits a moment until this one has given it back, unless it `hasIt`
   * already.
   */
  readonly onLost?: (hasIt: boolean) => void;
}

/**
 * The app can be open several times on one device: in tabs, in windows, and as the installed app.
 * What only one of them may do, it does under a name that it has claimed.
 */
export interface InstanceLocks {
  /** The function that gives the name back; null when another claim has it, be it of this copy. */
  claim(name: string, claim?: Claim): Promise<(() => void) | null>;
  /** Resolves when this copy has heard of all that it has lost by now: one that has slept hears late. */
  hearLosses(): Promise<void>;
}
