import { model } from '../model/model';
import type { RoomState } from '../model/room_state';
import { Envelope } from '../remote/envelope';
import type { JsonObject } from '../text/lenient_json';
import { perOwner } from './per_owner';

/** What stands in the place of a reply's name. */
export const CONFIRMING_EVENT = 'PROOF';

interface Wait {
  readonly key: string;
  readonly end: (event: Envelope) => void;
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
  private readonly waits = perOwner<RoomState, Set<Wait>>(() => new Set());

  /** The reply, or in its place the event that is known by the key. */
  replyOrEvent(key: string, reply: Promise<Envelope>): Promise<Envelope> {
    const waits = this.waits(model.room);
    return new Promise((resolve, reject) => {
      const wait = { key, end: resolve };
      waits.add(wait);
      reply.then(resolve, reject).finally(() => waits.delete(wait));
    });
  }

  /** Resolves when the event comes for what got no answer in time. */
  late(key: string): Promise<unknown> {
    return new Promise((end) => this.waits(model.room).add({ key, end }));
  }

  /** The event has come. It answers one request, the newest, with what it tells. */
  eventReceived(key: string, told: JsonObject = {}): void {
    const waits = this.waits(model.room);
    const wait = [...waits].findLast((one) => one.key === key);
    if (!wait) return;
    waits.delete(wait);
    wait.end(new Envelope(CONFIRMING_EVENT, { data: told }));
  }
}
