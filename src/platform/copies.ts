interface Claim {
  /** Takes the name away from the copy that has it. */
  readonly takesOver: boolean;
  /** Another copy has taken the name over. */
  readonly onLost: () => void;
}

/**
 * The app can be open several times on one device: in tabs, in windows, and as the installed app.
 * What only one of them may do, it does under a name that it has claimed.
 */
export interface Copies {
  /** The function that gives the name back; null when another copy has it. */
  claim(name: string, claim: Claim): Promise<(() => void) | null>;
}
