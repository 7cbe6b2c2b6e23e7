import { customerSubnetOf } from '../src/text/ip_subnet';

/** Limits what is in use at the same time, in total and for each client's network. */
export class Limits {
  private readonly countByClient = new Map<string, number>();
  private total = 0;

  constructor(private readonly max: number) {}

  /** Takes some places and returns a function that releases them; undefined if too few are left for the client. */
  acquire(address: string, places = 1): (() => void) | undefined {
    const client = customerSubnetOf(address);
    const count = (this.countByClient.get(client) ?? 0) + places;
    // A whole mobile network may share one address, so clients have no fixed limit. But each must leave as
    // many places free as it uses, so there are always some left for new clients.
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
