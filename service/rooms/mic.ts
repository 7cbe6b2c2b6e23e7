import { customerSubnetOf } from '../../src/text/ip_subnet';
import { Refusal } from '../protocol/refusal';
import type { Member } from './member';
import { allowsMicOrCamera, type RoomSettings } from './settings';

interface Holder {
  member: Member;
  /** The number of the seat, 0 to 3. */
  seat: number;
  /** The end of the turn in epoch milliseconds; `Infinity` for no end. */
  until: number;
}

export const SEATS = 4;
/** How many members from one address get a place in each round of the queue. */
const MEMBERS_PER_ROUND = 5;

/**
 * The speakers in a room, the queue, and the time limits of turns. In
 * rooms with four mics, each speaker has a seat.
 */
export class Mic {
  private holders: Holder[] = [];
  private queue: Member[] = [];
  /** Members in the queue whose next turn has no time limit. */
  private readonly unlimited = new Set<Member>();

  constructor(
    private readonly settings: RoomSettings,
    private readonly changed: () => void,
  ) {}

  /** How many members can take the mic at the same time. */
  get capacity(): number {
    return this.settings.hasFourSeats ? SEATS : 1;
  }

  get isFull(): boolean {
    return this.holders.length >= SEATS;
  }

  get speakers(): readonly Member[] {
    return this.holders.map(({ member }) => member);
  }

  holds(member: Member): boolean {
    return this.holders.some((holder) => holder.member === member);
  }

  /** 1 for a speaker, 2 or more for a place in the queue, 0 for everybody else. */
  positionOf(member: Member): number {
    const waiting = this.queue.indexOf(member);
    if (waiting >= 0) return waiting + 2;
    return Number(this.holds(member));
  }

  /**
   * Gives the member a free mic or, if there is none, a place in the
   * queue. Returns whether the member has the mic.
   */
  request(member: Member): boolean {
    this.requireMayTalk(member);
    if (this.holds(member)) return true;
    if (this.holders.length < this.capacity) {
      this.seat(member, this.freeSeat());
    } else if (!this.queue.includes(member)) {
      this.queue.splice(this.queuePositionFor(member), 0, member);
      this.changed();
    }
    return this.holds(member);
  }

  claim(member: Member, seat: number): void {
    this.requireMayTalk(member);
    if (this.capacity < SEATS) throw new Refusal('NO_MIC_SEATS');
    const holder = this.holders.find((other) => other.seat === seat);
    if (holder?.member === member) return;
    if (holder) throw new Refusal('MIC_SEAT_TAKEN');
    this.remove(member);
    this.seat(member, seat);
  }

  /** Lets a member speak in addition to the current speakers, without waiting in the queue. */
  share(member: Member): void {
    if (this.holds(member)) return;
    if (this.isFull) throw new Refusal('MIC_FULL');
    this.remove(member);
    this.seat(member, this.freeSeat());
  }

  /** Gives the mic to a member. If the room has only one mic, the current speaker loses it. */
  give(member: Member): void {
    if (this.holds(member)) return;
    if (this.capacity === 1) this.holders = [];
    this.share(member);
  }

  leave(member: Member): boolean {
    const left = this.remove(member);
    if (left) this.fillFreeSeats();
    return left;
  }

  /** Removes everybody from the mic and the queue, except the exempt member. */
  clear(exempt?: Member): void {
    this.holders = this.holders.filter((holder) => holder.member === exempt);
    this.queue = this.queue.filter((waiting) => waiting === exempt);
    for (const member of this.unlimited) if (member !== exempt) this.unlimited.delete(member);
    this.fillFreeSeats();
  }

  renew(member: Member, isUnlimited: boolean): void {
    const holder = this.holders.find((other) => other.member === member);
    if (!holder && !this.queue.includes(member)) throw new Refusal('NOT_ON_MIC');
    if (isUnlimited) this.unlimited.add(member);
    else this.unlimited.delete(member);
    if (holder) holder.until = this.turnEnd(member);
    this.changed();
  }

  /** Ends expired turns, and returns their speakers. The next members in the queue get the mic. */
  expire(now: number): Member[] {
    const expired = this.holders.filter(({ until }) => until <= now).map(({ member }) => member);
    if (expired.length) {
      this.holders = this.holders.filter(({ until }) => until > now);
      this.fillFreeSeats();
    }
    return expired;
  }

  describe(): object {
    const now = Date.now();
    return {
      holders: this.holders.map(({ member, seat, until }) => ({
        nickname: member.nickname,
        nameId: member.nameId,
        icon: member.avatarIcon,
        idx: seat,
        slot: seat + 1,
        unlimited: until === Number.POSITIVE_INFINITY,
        remainingSec:
          until === Number.POSITIVE_INFINITY ? 0 : Math.max(0, Math.ceil((until - now) / 1000)),
      })),
      queue: this.queue.map(({ nickname, nameId }, index) => ({
        nickname,
        nameId,
        position: index + 1,
      })),
      micSlots: this.capacity,
      approvalRequired: false,
      sharedMicEnabled: false,
      handRaiseLocked: this.settings.talkPolicy === 'nobody',
    };
  }

  private requireMayTalk(member: Member): void {
    if (member.restrictions.mutedUntil) throw new Refusal('MUTED');
    if (!allowsMicOrCamera(this.settings.talkPolicy, member.rank)) {
      throw new Refusal('MIC_NOT_ALLOWED');
    }
  }

  /**
   * The position of a new member in the queue, which is divided into rounds. In each
   * round, an address has `MEMBERS_PER_ROUND` places, enough for a family. So nobody can
   * delay the others by queuing under a hundred names.
   */
  private queuePositionFor(member: Member): number {
    const countByNetwork = new Map<string, number>();
    const roundOf = ({ origin }: Member) => {
      const network = customerSubnetOf(origin.address);
      const ahead = countByNetwork.get(network) ?? 0;
      countByNetwork.set(network, ahead + 1);
      return Math.floor(ahead / MEMBERS_PER_ROUND);
    };
    const rounds = this.queue.map(roundOf);
    const ownRound = roundOf(member);
    const next = rounds.findIndex((round) => round > ownRound);
    return next < 0 ? rounds.length : next;
  }

  private freeSeat(): number {
    const taken = new Set(this.holders.map(({ seat }) => seat));
    return [0, 1, 2, 3].find((seat) => !taken.has(seat)) ?? 0;
  }

  private turnEnd(member: Member): number {
    const seconds = this.settings.talkSeconds(member.rank);
    return seconds > 0 && !this.unlimited.delete(member)
      ? Date.now() + seconds * 1000
      : Number.POSITIVE_INFINITY;
  }

  private seat(member: Member, seat: number): void {
    this.holders.push({ member, seat, until: this.turnEnd(member) });
    this.changed();
  }

  private remove(member: Member): boolean {
    const before = this.holders.length + this.queue.length;
    this.holders = this.holders.filter((holder) => holder.member !== member);
    this.queue = this.queue.filter((waiting) => waiting !== member);
    this.unlimited.delete(member);
    return this.holders.length + this.queue.length < before;
  }

  /** Gives free mics to the next members in the queue, then reports the change. */
  private fillFreeSeats(): void {
    while (this.holders.length < this.capacity) {
      const next = this.queue.shift();
      if (!next) break;
      this.holders.push({ member: next, seat: this.freeSeat(), until: this.turnEnd(next) });
    }
    this.changed();
  }
}
