/** Counts what is open, in all and for each client address. */
export class Limits {
  private readonly open = new Map<string, number>();
  private total = 0;

  constructor(
    private readonly perClient: number,
    private readonly inAll: number,
  ) {}

  /** Takes a place and returns what gives it back; undefined when there is none left. */
  enter(client: string): (() => void) | undefined {
    const count = this.open.get(client) ?? 0;
    if (count >= this.perClient || this.total >= this.inAll) return undefined;
    this.open.set(client, count + 1);
    this.total++;
    return () => {
      this.total--;
      const rest = this.open.get(client)! - 1;
      if (rest > 0) this.open.set(client, rest);
      else this.open.delete(client);
    };
  }
}
