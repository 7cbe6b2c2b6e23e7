import { subnetOf } from '../src/text/ip_subnet';

/** Counts what is open, in all and for each client's network. */
export class Limits {
  private readonly countByClient = new Map<string, number>();
  private total = 0;

  constructor(private readonly max: number) {}

  /** Takes places and returns what gives them back; undefined when there are too few for the client. */
  enter(address: string, places = 1): (() => void) | undefined {
    const client = subnetOf(address);
    const count = (this.countByClient.get(client) ?? 0) + places;
    // A whole mobile network may stand behind one address, so this is the only bound: nobody takes
    // more than they leave to others, and the last places are for newcomers.
    if (count > this.max - this.total) return undefined;
    this.countByClient.set(client, count);
    this.total += places;
    return () => {
      this.total -= places;
      const remaining = this.countByClient.get(client)! - places;
      if (remaining > 0) this.countByClient.set(client, remaining);
      else this.countByClient.delete(client);
    };
  }
}
