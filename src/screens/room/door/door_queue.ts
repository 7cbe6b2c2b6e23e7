/*
 * Keeps a list of door requests in step with gate events and sends the user's decisions to the
 * server. Each event is read into an entry, which either joins or renews the list or takes a match
 * off it. A decision takes its entry off only after the bridge reports success. Both paths rely on
 * the same loose identity test.
 */
import { makeAutoObservable, observableRef } from 'mobx';
import { model } from '../../../model/model';
import { sameNick } from '../../../model/nicknames';
import { KestroV2RoomBridge } from '../../../session/kestro_v2_room_bridge';
import { type Data, firstOf, integerOf, integerOrNull, mapOf, textOf } from '../../../text/lenient';
import { CustomSnackBar } from '../../../ui/custom_snack_bar';

/** Somebody who waits at the door of the room. */
export interface DoorRequestEntry {
  readonly requestId: string;
  readonly nameId: number;
  readonly nickname: string;
  readonly icon: string;
  readonly ip: string;
  readonly deviceKey: string;
  readonly cpu: string;
  readonly message: string;
}

type Identity = Pick<DoorRequestEntry, 'requestId' | 'nameId' | 'nickname'>;

const ENDED = ['accepted', 'rejected', 'expired', 'cancelled'];

/** The people at the door, for those who may let them in. */
export class DoorQueue {
  doorRequests: readonly DoorRequestEntry[] = [];

  constructor() {
    // Only the array reference is observed, so changes must assign a new array; pushing into the
    // old one would notify nobody.
    makeAutoObservable(this, { doorRequests: observableRef });
  }

  canModerateDoorRequests(): boolean {
    // A rank that can't be read counts as 0 and so gives no rights. Both ends of the range, 2 and
    // 10, are included.
    const rank = integerOrNull(model.room.MyRank) ?? 0;
    return rank >= 2 && rank <= 10;
  }

  /** Follows what the server says of somebody at the door. */
  applyV2GateEvent(event: Data): void {
    const roomNo = textOf(event.roomNo);
    // An event without a room number is taken as meant for the current room.
    if (roomNo !== '' && roomNo !== model.room.RoomNo) return;
    const entry = readEntry(event);
    const status = textOf(event.status).toLowerCase() || 'pending';
    // Endings are applied whatever the user's rank, so entries still go after the rank has
    // dropped.
    if (ENDED.includes(status)) this.remove(entry);
    else if (status === 'pending' && entry.nickname && this.canModerateDoorRequests()) {
      this.upsert(entry);
    }
  }

  /** Lets somebody in or sends them away. They leave the queue once the server has done it. */
  async sendDoorDecision(entry: DoorRequestEntry, accept: boolean): Promise<void> {
    const { RoomNo: roomNo } = model.room;
    // Without a request ID there is nothing the server could be asked to decide, so the entry
    // stays and only an error shows.
    if (entry.requestId === '' || !KestroV2RoomBridge.isConnected) {
      CustomSnackBar.customSnackBarError('door_request_expired');
    } else if (await KestroV2RoomBridge.roomGateDecide(accept, entry.requestId, roomNo)) {
      this.remove(entry);
    } else {
      CustomSnackBar.customSnackBarError('action_failed');
    }
  }

  private upsert(entry: DoorRequestEntry): void {
    const known = this.doorRequests.find((other) => isSame(other, entry));
    if (!known) {
      this.doorRequests = [...this.doorRequests, entry];
      return;
    }
    // An update without an ID keeps the known one, because a decision can't be sent without it. If
    // 'r1' is listed for name 7 and an event comes with '' and 7, the entry keeps 'r1' and takes
    // its other fields from the event. It also keeps its place in the list.
    const renewed = { ...entry, requestId: entry.requestId || known.requestId };
    this.doorRequests = this.doorRequests.map((other) => (other === known ? renewed : other));
  }

  private remove(ended: Identity): void {
    this.doorRequests = this.doorRequests.filter((entry) => !isSame(entry, ended));
  }
}

/**
 * One matching trait is enough. Empty request IDs and name IDs of 0 or less are skipped, since
 * otherwise unrelated visitors lacking them would count as the same person.
 */
function isSame(entry: DoorRequestEntry, { requestId, nameId, nickname }: Identity): boolean {
  return (
    (requestId !== '' && requestId === entry.requestId) ||
    (nameId > 0 && nameId === entry.nameId) ||
    sameNick(nickname, entry.nickname)
  );
}

function readEntry(event: Data): DoorRequestEntry {
  const requester = mapOf(event.requester);
  // Prefers the requester's own value and falls back to the event itself, where the key may
  // differ, as with 'hdd' for the device key.
  const told = (key: string, older = key) => textOf(firstOf(requester, key) ?? event[older]);
  return {
    requestId: textOf(event.requestId),
    nameId: integerOf(told('nameId')),
    nickname: told('nickname'),
    icon: told('icon') || '0',
    ip: told('ip'),
    deviceKey: told('deviceKey', 'hdd'),
    cpu: told('cpu'),
    message: textOf(event.message),
  };
}
