import { Refusal } from '../protocol/refusal';
import type { Member } from './member';
import type { Room } from './room';
import { allowsMicOrCamera, type Policy } from './settings';

const ANSWER_TIMEOUT_MS = 60_000;
/** How long a viewer stays accepted after the viewer or the camera's owner has lost the connection. */
const RECONNECT_TIMEOUT_MS = 30_000;

interface Watch {
  readonly requestId: string;
  /** A member who reconnects is a new object, so compare name ids. */
  readonly viewer: Member;
  readonly owner: Member;
  /**
   * When the pending request expires or, once it was accepted, when the
   * wait for a lost connection ends; otherwise 0.
   */
  expiresAt: number;
  isAccepted: boolean;
}

type Change = 'request' | 'accepted' | 'rejected' | 'closed' | 'expired' | 'cancelled';

function requireAllowed(policy: Policy, { rank }: Member): void {
  if (allowsMicOrCamera(policy, rank)) return;
  if (policy === 'nobody') throw new Refusal('CAMERA_DISABLED');
  throw new Refusal(policy === 'admins' ? 'CAMERA_MODS_ONLY' : 'CAMERA_MEMBERS_ONLY');
}

const involves = ({ viewer, owner }: Watch, { nameId }: Member) =>
  viewer.nameId === nameId || owner.nameId === nameId;
const describe = ({ nameId, nickname }: Member) => ({ nameId, nickname });
let lastRequestId = 0;

/** The cameras in a room, the requests to watch them, and the accepted viewers. */
export class Cameras {
  private readonly watches = new Map<string, Watch>();

  constructor(private readonly room: Room) {}

  switchOn(owner: Member): void {
    if (owner.restrictions.cameraOffUntil) throw new Refusal('CAMERA_DISABLED');
    requireAllowed(this.room.settings.cameraPolicy, owner);
    owner.isCameraOn = true;
    for (const watch of this.watches.values()) {
      const isOwn = watch.owner.nameId === owner.nameId;
      if (isOwn && watch.isAccepted && watch.expiresAt) this.pushChange(watch, 'accepted');
    }
  }

  switchOff(owner: Member): void {
    owner.isCameraOn = false;
    this.endWhere((watch) => watch.owner.nameId === owner.nameId);
  }

  /**
   * Called before a member leaves because of a lost connection.
   * Accepted viewers may continue after a reconnect.
   */
  holdForReconnect(member: Member): void {
    for (const watch of this.watches.values()) {
      if (involves(watch, member) && watch.isAccepted) {
        watch.expiresAt = Date.now() + RECONNECT_TIMEOUT_MS;
      }
    }
  }

  /**
   * Returns the id of the request. If a viewer repeats the request
   * because the reply was lost, the id is the same.
   */
  request(viewer: Member, owner: Member): string {
    if (!owner.isCameraOn || owner === viewer) throw new Refusal('CAMERA_NOT_ACTIVE');
    requireAllowed(this.room.settings.cameraWatchPolicy, viewer);
    const existing = [...this.watches.values()].find(
      (watch) => involves(watch, viewer) && watch.owner.nameId === owner.nameId,
    );
    const watch = existing ?? this.open(viewer, owner);
    this.pushChange(watch, watch.isAccepted ? 'accepted' : 'request');
    return watch.requestId;
  }

  answer(owner: Member, requestId: string, isAccepted: boolean): void {
    const watch = this.watches.get(requestId);
    if (watch?.owner.nameId !== owner.nameId) throw new Refusal('REQUEST_NOT_FOUND');
    if (!isAccepted) {
      this.end(watch, 'rejected');
    } else if (!watch.isAccepted) {
      watch.isAccepted = true;
      watch.expiresAt = 0;
      this.pushChange(watch, 'accepted');
    }
  }

  /** Stops one member from watching the other's camera. Without a request id, both stop watching each other. */
  close(member: Member, otherNameId: number, requestId: string): void {
    this.endWhere((watch) => {
      const isBetween = [watch.viewer, watch.owner].some((one) => one.nameId === otherNameId);
      const isRequested = !requestId || watch.requestId === requestId;
      return isBetween && involves(watch, member) && isRequested;
    });
  }

  leave(member: Member): void {
    this.endWhere((watch) => {
      const isReconnecting = watch.isAccepted && watch.expiresAt > 0;
      return involves(watch, member) && !isReconnecting;
    });
  }

  expire(now: number): void {
    const { members } = this.room;
    for (const watch of this.watches.values()) {
      const isConnected =
        members.get(watch.owner.nameId)?.isCameraOn && members.has(watch.viewer.nameId);
      if (watch.isAccepted && isConnected) watch.expiresAt = 0;
      if (!watch.expiresAt || watch.expiresAt > now) continue;
      this.end(watch, watch.isAccepted ? 'closed' : 'expired');
    }
  }

  private open(viewer: Member, owner: Member): Watch {
    lastRequestId += 1;
    const requestId = `camera-${lastRequestId}`;
    const expiresAt = Date.now() + ANSWER_TIMEOUT_MS;
    const watch = { requestId, viewer, owner, expiresAt, isAccepted: false };
    this.watches.set(requestId, watch);
    return watch;
  }

  private endWhere(matches: (watch: Watch) => boolean): void {
    for (const watch of this.watches.values()) {
      if (matches(watch)) this.end(watch, watch.isAccepted ? 'closed' : 'cancelled');
    }
  }

  private end(watch: Watch, outcome: Change): void {
    this.watches.delete(watch.requestId);
    this.pushChange(watch, outcome);
  }

  private pushChange({ requestId, viewer, owner }: Watch, type: Change): void {
    const event = { type, requestId, viewer: describe(viewer), owner: describe(owner) };
    this.room.push(
      'CAMERA_WATCH_EVENT',
      event,
      ({ nameId }) => nameId === owner.nameId || (nameId === viewer.nameId && type !== 'request'),
    );
  }
}
