import { networkOf } from './client_network';

/** Counts what is open, in all and for each client's network. */
export class Limits {
  private readonly open = new Map<string, number>();
  private total = 0;

  constructor(
    private readonly perClient: number,
    private readonly inAll: number,
  ) {}

  /** Takes a place and returns what gives it back; undefined when there is none left for the client. */
  enter(address: string): (() => void) | undefined {
    const client = networkOf(address);
    const count = this.open.get(client) ?? 0;
    // Nobody takes more than they leave to others, so that the last places are for newcomers.
    if (count >= Math.min(this.perClient, this.inAll - this.total)) return undefined;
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
