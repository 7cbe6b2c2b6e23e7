import { Push } from '../protocol/push';
import { Refusal } from '../protocol/refusal';
import { RecentMap } from '../shared/recent_map';
import { matchesPerson, type PersonIdentifier } from './bans';
import type { Member } from './member';
import { ADMIN_RANK } from './rights';
import type { Room } from './room';

/** Longer than any client waits. */
const REQUEST_TIMEOUT_MS = 130_000;
const MAX_KNOCKERS = 500;

type Knocker = Pick<Member, 'nameId' | 'nickname' | 'authority' | 'origin'>;

interface Applicant extends Knocker {
  avatarIcon: string;
  receive: (push: Push) => void;
  enter: () => void;
  disconnect: (lastWord: Push) => void;
}

type Outcome = 'accepted' | 'rejected' | 'expired' | 'cancelled';

interface DoorRequest extends Applicant {
  requestId: string;
  createdAt: number;
  expiresAt: number;
}

const isModerator = ({ rank }: Member) => rank >= ADMIN_RANK;
let lastRequestId = 0;

/** The requests to enter a room with a door, and the decisions of its moderators. */
export class Door {
  private readonly pendingRequests = new Map<string, DoorRequest>();
  /** The latest people at the door by name id, including those who no longer wait. */
  private readonly recentKnockers = new RecentMap<number, Knocker>(MAX_KNOCKERS);
  private isStaffed = false;

  constructor(private readonly room: Room) {}

  /** The information that is sent to people who wait at the door. */
  get waitInfo() {
    const { number: roomNo, settings, members } = this.room;
    const approverCount = [...members.values()].filter(isModerator).length;
    return { roomNo, approverCount, message: settings.lockMessage || undefined };
  }

  get applicants(): Iterable<Pick<Applicant, 'nickname'>> {
    return this.pendingRequests.values();
  }

  find(nameId: number): Knocker {
    const knocker = this.recentKnockers.get(nameId);
    if (!knocker) throw new Refusal('USER_NOT_IN_ROOM');
    return knocker;
  }

  /** Returns the id of the request. */
  knock(applicant: Applicant): string {
    lastRequestId += 1;
    const createdAt = Date.now();
    const request = {
      ...applicant,
      requestId: String(lastRequestId),
      createdAt,
      expiresAt: createdAt + REQUEST_TIMEOUT_MS,
    };
    this.pendingRequests.set(request.requestId, request);
    const { nameId, nickname, authority, origin } = applicant;
    this.recentKnockers.set(nameId, { nameId, nickname, authority, origin });
    this.room.push('ROOM_GATE_REQUEST', this.describe(request, 'pending'), isModerator);
    return request.requestId;
  }

  /** Sends the pending requests to a moderator who has just entered, or has just got this rank. */
  sendRequestsTo(member: Member): void {
    if (!isModerator(member)) return;
    for (const request of this.pendingRequests.values()) {
      member.receive(new Push('ROOM_GATE_REQUEST', this.describe(request, 'pending')));
    }
  }

  /** Notifies those who wait when the first moderator has entered, or the last one has left. */
  updateStaffed(): void {
    const isStaffed = this.waitInfo.approverCount > 0;
    if (isStaffed === this.isStaffed) return;
    this.isStaffed = isStaffed;
    for (const { receive } of this.pendingRequests.values()) {
      receive(new Push('ROOM_GATE_WAIT', this.waitInfo));
    }
  }

  decide(requestId: string, accept: boolean): void {
    const request = this.pendingRequests.get(requestId);
    if (!request) throw new Refusal('DOOR_REQUEST_NOT_FOUND');
    this.pendingRequests.delete(requestId);
    try {
      if (accept) request.enter();
    } catch (error) {
      this.end(request, 'rejected');
      throw error;
    }
    this.end(request, accept ? 'accepted' : 'rejected');
  }

  cancel(requestId: string): void {
    const request = this.pendingRequests.get(requestId);
    if (request) this.end(request, 'cancelled');
  }

  /**
   * Removes banned people from the door. Ranks needn't be checked: moderators don't wait at a door, so
   * anybody who may ban outranks everybody here.
   */
  removeBanned(ban: PersonIdentifier): void {
    for (const request of this.pendingRequests.values()) {
      if (matchesPerson(ban, request.nameId, request.origin)) this.end(request, 'rejected');
    }
  }

  /** Cancels the request of somebody who has reconnected, and closes their earlier connection. */
  replaceConnection(nameId: number, finalPush: Push): void {
    for (const request of this.pendingRequests.values()) {
      if (request.nameId !== nameId) continue;
      this.end(request, 'cancelled');
      request.disconnect(finalPush);
    }
  }

  expire(now: number): void {
    for (const request of this.pendingRequests.values()) {
      if (request.expiresAt <= now) this.end(request, 'expired');
    }
  }

  private end(request: DoorRequest, outcome: Outcome): void {
    this.pendingRequests.delete(request.requestId);
    const event = this.describe(request, outcome);
    this.room.push('ROOM_GATE_EVENT', event, isModerator);
    if (outcome !== 'cancelled') request.receive(new Push('ROOM_GATE_EVENT', event));
  }

  private describe(request: DoorRequest, status: 'pending' | Outcome): object {
    const { requestId, createdAt, expiresAt, nameId, nickname, avatarIcon, origin } = request;
    const requester = { nameId, nickname, icon: avatarIcon, ip: origin.address };
    return { roomNo: this.room.number, requestId, status, requester, createdAt, expiresAt };
  }
}
