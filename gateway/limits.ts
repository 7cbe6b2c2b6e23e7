import { networkOf } from '../src/text/client_network';

/** Counts what is open, in all and for each client's network. */
export class Limits {
  private readonly open = new Map<string, number>();
  private total = 0;

  constructor(
    private readonly perClient: number,
    private readonly inAll: number,
  ) {}

  /** Takes places and returns what gives them back; undefined when there are too few for the client. */
  enter(address: string, places = 1): (() => void) | undefined {
    const client = networkOf(address);
    const count = (this.open.get(client) ?? 0) + places;
    // Nobody takes more than they leave to others, so that the last places are for newcomers.
    if (count > Math.min(this.perClient, this.inAll - this.total)) return undefined;
    this.open.set(client, count);
    this.total += places;
    return () => {
      this.total -= places;
      const rest = this.open.get(client)! - places;
      if (rest > 0) this.open.set(client, rest);
      else this.open.delete(client);
    };
  }
}
