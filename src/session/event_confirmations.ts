import { model } from '../model/model';
import type { RoomState } from '../model/room_state';
import { Envelope } from '../remote/envelope';
import type { JsonObject } from '../text/lenient_json';
import { perOwner } from './per_owner';

/** What stands in the place of a reply's name. */
export const CONFIRMING_EVENT = 'CONFIRMING_EVENT';

interface Waiter {
  readonly key: string;
  readonly resolve: (event: Envelope) => void;
}

/**
 * Events by which the server shows that it did what the user asked for. On a bad network the reply
 * can be lost, and they are as good: whichever comes first ends the wait.
 *
 *     const seats = new Proofs();
 *     ask((transport) => seats.orReply('3', transport.micSeatClaim(seat)));
 *     seats.prove('3'); // where the event is handled
 */
export class EventConfirmations {
  private readonly waiters = perOwner<RoomState, Set<Waiter>>(() => new Set());

  /** The reply, or in its place the event that is known by the key. */
  replyOrEvent(key: string, reply: Promise<Envelope>): Promise<Envelope> {
    const waiters = this.waiters(model.room);
    return new Promise((resolve, reject) => {
      const waiter = { key, resolve };
      waiters.add(waiter);
      reply.then(resolve, reject).finally(() => waiters.delete(waiter));
    });
  }

  /** Resolves when the event comes for what got no answer in time. */
  late(key: string): Promise<unknown> {
    return new Promise((resolve) => this.waiters(model.room).add({ key, resolve }));
  }

  /** The event has come. It answers one request, the newest, with what it tells. */
  eventReceived(key: string, data: JsonObject = {}): void {
    const waiters = this.waiters(model.room);
    const waiter = [...waiters].findLast((one) => one.key === key);
    if (!waiter) return;
    waiters.delete(waiter);
    waiter.resolve(new Envelope(CONFIRMING_EVENT, { data }));
  }
}
