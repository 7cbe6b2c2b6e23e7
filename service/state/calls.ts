import { randomUUID } from 'node:crypto';
import { Push } from '../protocol/push';
import { Refusal } from '../protocol/refusal';
import type { Member } from '../rooms/member';

const RING_MS = 60_000;
/** How long a call waits for somebody whose connection is lost. */
const RECONNECT_TIMEOUT_MS = 30_000;

interface Party {
  readonly nameId: number;
  readonly nickname: string;
}

export interface Call {
  readonly id: string;
  readonly media: 'audio' | 'video';
  readonly caller: Party;
  readonly callee: Party;
  readonly startedAt: number;
  /** The device of each party. A call doesn't continue on another device, since calls open cameras. */
  readonly devices: Map<number, string>;
  isAccepted: boolean;
  /** When the wait for a lost connection ends; 0 while both are connected. */
  reconnectDeadline: number;
}

type Ending = 'rejected' | 'cancelled' | 'ended' | 'disconnected';
const party = ({ nameId, nickname }: Member): Party => ({ nameId, nickname });

/** Private calls between two members. A member can only talk in one call at a time. */
export class Calls {
  private readonly byId = new Map<string, Call>();

  constructor(private readonly find: (nameId: number) => Member | undefined) {}

  invite(caller: Member, callee: Member, media: Call['media']): string {
    if (caller === callee) throw new Refusal('BAD_REQUEST', 'toNameId: expected somebody else');
    this.requireFree(caller);
    const call: Call = {
      id: randomUUID(),
      media,
      caller: party(caller),
      callee: party(callee),
      startedAt: Date.now(),
      devices: new Map([[caller.nameId, caller.origin.device]]),
      isAccepted: false,
      reconnectDeadline: 0,
    };
    // The busy member is still notified of a missed call.
    if (this.isBusy(callee)) {
      this.ring(call, callee.nameId);
      this.pushTo(callee.nameId, call, 'cancelled');
      throw new Refusal('CALL_BUSY');
    }
    this.byId.set(call.id, call);
    this.ring(call, callee.nameId);
    this.ring(call, caller.nameId);
    return call.id;
  }

  /** The call with this id, if the member takes part in it. Throws otherwise. */
  findFor({ nameId }: Member, callId: string): Call {
    const call = this.with(nameId).find(({ id }) => id === callId);
    if (!call) throw new Refusal('CALL_NOT_FOUND');
    return call;
  }

  peerOf({ nameId }: Member, { caller, callee }: Call): Member | undefined {
    return this.find(nameId === caller.nameId ? callee.nameId : caller.nameId);
  }

  accept(callee: Member, callId: string): void {
    const call = this.findFor(callee, callId);
    if (callee.nameId !== call.callee.nameId) throw new Refusal('CALL_NOT_FOUND');
    if (call.isAccepted) return;
    this.requireFree(callee);
    call.isAccepted = true;
    call.devices.set(callee.nameId, callee.origin.device);
    this.pushToBoth(call, 'accepted');
  }

  end(call: Call, how: Ending): void {
    this.byId.delete(call.id);
    this.pushToBoth(call, how);
  }

  /**
   * Called before a member leaves because of a lost connection, which doesn't end a call.
   * Leaving the room does.
   */
  holdForReconnect({ nameId }: Member): void {
    for (const call of this.with(nameId))
      call.reconnectDeadline = Date.now() + RECONNECT_TIMEOUT_MS;
  }

  /** Called when a member has entered a room, perhaps to return to a call. */
  resume(member: Member): void {
    for (const call of this.with(member.nameId)) this.resumeCall(call, member);
  }

  private resumeCall(call: Call, { nameId, origin }: Member): void {
    if (!call.isAccepted) {
      this.ring(call, nameId);
      return;
    }
    const { caller, callee, devices } = call;
    if (devices.get(nameId) !== origin.device) {
      this.end(call, 'disconnected');
      return;
    }
    this.pushTo(nameId, call, 'resumed');
    this.pushTo(nameId === caller.nameId ? callee.nameId : caller.nameId, call, 'peer_reconnected');
  }

  tick(now: number): void {
    for (const call of this.byId.values()) {
      const areBothThere = this.find(call.caller.nameId) && this.find(call.callee.nameId);
      if (areBothThere) call.reconnectDeadline = 0;
      if (!areBothThere && call.reconnectDeadline <= now) {
        this.end(call, call.reconnectDeadline ? 'disconnected' : 'ended');
      } else if (!call.isAccepted && call.startedAt + RING_MS <= now) {
        this.end(call, 'cancelled');
      }
    }
  }

  private with(nameId: number): readonly Call[] {
    return [...this.byId.values()].filter(({ caller, callee }) =>
      [caller.nameId, callee.nameId].includes(nameId),
    );
  }

  /**
   * Whether a member is talking or calling somebody. A member who is only being called isn't busy:
   * their phone may not even ring.
   */
  private isBusy({ nameId }: Member): boolean {
    return this.with(nameId).some(
      ({ isAccepted, caller }) => isAccepted || caller.nameId === nameId,
    );
  }

  private requireFree(member: Member): void {
    if (this.isBusy(member)) throw new Refusal('CALL_BUSY');
  }

  private ring(call: Call, nameId: number): void {
    if (nameId === call.caller.nameId) {
      this.pushTo(nameId, call, 'ringing');
    } else {
      const { id: callId, caller: from, media } = call;
      this.find(nameId)?.receive(new Push('CALL_RING', { callId, from, media }));
    }
  }

  private pushToBoth(call: Call, type: 'accepted' | Ending): void {
    this.pushTo(call.caller.nameId, call, type);
    this.pushTo(call.callee.nameId, call, type);
  }

  private pushTo(nameId: number, { id, media, caller, callee }: Call, type: string): void {
    const event = { type, callId: id, fromNameId: caller.nameId, toNameId: callee.nameId, media };
    this.find(nameId)?.receive(new Push('CALL_EVENT', event));
  }
}
