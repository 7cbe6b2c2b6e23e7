import { model } from '../model/model';
import type { RoomState } from '../model/room_state';
import { Envelope } from '../remote/envelope';
import type { JsonObject } from '../text/lenient_json';
import { perOwner } from './per_owner';

/** The name of an envelope that contains an event instead of a reply. */
export const CONFIRMING_EVENT = 'CONFIRMING_EVENT';

interface Waiter {
  readonly key: string;
  readonly resolve: (event: Envelope) => void;
}

/**
 * Events that prove that the server has carried out a request. On a bad network the reply can be lost,
 * so the request ends with the reply or the event, whichever arrives first.
 *
 *     const seats = new EventConfirmations();
 *     const reply = await seats.replyOrEvent('3', transport.micSeatClaim(seat));
 *
 *     seats.eventReceived('3'); // in the handler of the event
 */
export class EventConfirmations {
  private readonly waiters = perOwner<RoomState, Set<Waiter>>(() => new Set());

  /** The reply, or the event with this key if it arrives first. */
  replyOrEvent(key: string, reply: Promise<Envelope>): Promise<Envelope> {
    const waiters = this.waiters(model.room);
    return new Promise((resolve, reject) => {
      const waiter = { key, resolve };
      waiters.add(waiter);
      reply.then(resolve, reject).finally(() => waiters.delete(waiter));
    });
  }

  /** Resolves if the event of a request arrives after the request has timed out. */
  waitForEvent(key: string): Promise<unknown> {
    return new Promise((resolve) => this.waiters(model.room).add({ key, resolve }));
  }

  /**
   * Called when an event has arrived. It completes only the latest request with this key, with `data` as
   * the reply.
   */
  eventReceived(key: string, data: JsonObject = {}): void {
    const waiters = this.waiters(model.room);
    const waiter = [...waiters].findLast((one) => one.key === key);
    if (!waiter) return;
    waiters.delete(waiter);
    waiter.resolve(new Envelope(CONFIRMING_EVENT, { data }));
  }
}
