import { Refusal } from '../protocol/refusal';
import type { Member } from './member';
import type { Room } from './room';
import { allowsOnAir, type Policy } from './settings';

const ANSWER_WITHIN_MS = 60_000;
/** How long viewers wait for the owner of a camera whose connection is lost. */
const RETURN_WITHIN_MS = 30_000;

interface Watch {
  readonly requestId: string;
  readonly viewer: Member;
  /** Another object after the owner has come back. */
  owner: Member;
  /** Until when the owner has to answer or to come back; 0 while nothing is waited for. */
  waitsUntil: number;
  isAccepted: boolean;
}

type Change = 'request' | 'accepted' | 'rejected' | 'closed' | 'expired' | 'cancelled';

function requireAllowed(policy: Policy, { rank }: Member): void {
  if (allowsOnAir(policy, rank)) return;
  if (policy === 'nobody') throw new Refusal('CAMERA_DISABLED');
  throw new Refusal(policy === 'admins' ? 'CAMERA_MODS_ONLY' : 'CAMERA_MEMBERS_ONLY');
}

const describe = ({ nameId, nickname }: Member) => ({ nameId, nickname });
let lastRequestId = 0;

/** Who shows a camera in the room, who asks to watch it, and whom its owner lets. */
export class Cameras {
  private readonly watches = new Map<string, Watch>();

  constructor(private readonly room: Room) {}

  switchOn(owner: Member): void {
    if (owner.restrictions.cameraOffUntil) throw new Refusal('CAMERA_DISABLED');
    requireAllowed(this.room.settings.cameraPolicy, owner);
    owner.isCameraOn = true;
    for (const watch of this.watches.values()) {
      if (!watch.waitsUntil || !watch.isAccepted || watch.owner.nameId !== owner.nameId) continue;
      watch.owner = owner;
      watch.waitsUntil = 0;
      this.tell(watch, 'accepted');
    }
  }

  switchOff(owner: Member): void {
    owner.isCameraOn = false;
    this.endAll((watch) => watch.owner.nameId === owner.nameId);
  }

  /** Before somebody leaves whose connection is lost: whom they let watch may go on. */
  awaitReturn(owner: Member): void {
    for (const watch of this.watches.values()) {
      if (watch.owner === owner && watch.isAccepted) {
        watch.waitsUntil = Date.now() + RETURN_WITHIN_MS;
      }
    }
  }

  /** Returns the id of the request. Whoever asks again, because an answer was lost, gets it again. */
  request(viewer: Member, owner: Member): string {
    if (!owner.isCameraOn || owner === viewer) throw new Refusal('CAMERA_NOT_ACTIVE');
    requireAllowed(this.room.settings.cameraWatchPolicy, viewer);
    const known = [...this.watches.values()].find(
      (watch) => watch.viewer === viewer && watch.owner === owner,
    );
    const watch = known ?? this.open(viewer, owner);
    this.tell(watch, watch.isAccepted ? 'accepted' : 'request');
    return watch.requestId;
  }

  answer(owner: Member, requestId: string, isAccepted: boolean): void {
    const watch = this.watches.get(requestId);
    if (watch?.owner !== owner) throw new Refusal('REQUEST_NOT_FOUND');
    if (!isAccepted) {
      this.end(watch, 'rejected');
    } else if (!watch.isAccepted) {
      watch.isAccepted = true;
      watch.waitsUntil = 0;
      this.tell(watch, 'accepted');
    }
  }

  /** Ends one watch or, where the client names none, every one between the two. */
  close(member: Member, otherNameId: number, requestId: string): void {
    this.endAll(({ viewer, owner, ...watch }) => {
      const isBetween =
        (viewer === member && owner.nameId === otherNameId) ||
        (owner === member && viewer.nameId === otherNameId);
      return isBetween && (!requestId || watch.requestId === requestId);
    });
  }

  leave(member: Member): void {
    this.endAll(({ viewer, owner, isAccepted, waitsUntil }) => {
      const isAwaited = isAccepted && waitsUntil > 0;
      return viewer === member || (owner === member && !isAwaited);
    });
  }

  expire(now: number): void {
    for (const watch of this.watches.values()) {
      if (!watch.waitsUntil || watch.waitsUntil > now) continue;
      this.end(watch, watch.isAccepted ? 'closed' : 'expired');
    }
  }

  private open(viewer: Member, owner: Member): Watch {
    lastRequestId += 1;
    const requestId = `camera-${lastRequestId}`;
    const waitsUntil = Date.now() + ANSWER_WITHIN_MS;
    const watch = { requestId, viewer, owner, waitsUntil, isAccepted: false };
    this.watches.set(requestId, watch);
    return watch;
  }

  private endAll(ends: (watch: Watch) => boolean): void {
    for (const watch of this.watches.values()) {
      if (ends(watch)) this.end(watch, watch.isAccepted ? 'closed' : 'cancelled');
    }
  }

  private end(watch: Watch, how: Change): void {
    this.watches.delete(watch.requestId);
    this.tell(watch, how);
  }

  private tell({ requestId, viewer, owner }: Watch, type: Change): void {
    const event = { type, requestId, viewer: describe(viewer), owner: describe(owner) };
    this.room.push(
      'CAMERA_WATCH_EVENT',
      event,
      (member) => member === owner || (member === viewer && type !== 'request'),
    );
  }
}
