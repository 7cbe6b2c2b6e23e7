import type { Member } from './member';
import { ADMIN_RANK } from './rights';

/** Until when a moderator's measure holds: `Infinity` for no end, 0 for none. */
export interface Restriction {
  /** No writing, no private messages, no speech. */
  readonly mutedUntil: number;
  readonly cameraOffUntil: number;
}

export const UNRESTRICTED: Restriction = { mutedUntil: 0, cameraOffUntil: 0 };

const byName = ({ nameId }: Member) => `name ${nameId}`;
const byDevice = ({ nameId, origin }: Member) => `device ${origin.device || nameId}`;

/** Leaving and coming back lifts no measure, nor does another name on the same device. */
export class Restrictions {
  /** By the measure and whom it is for. */
  private readonly until = new Map<string, number>();

  set(member: Member, change: Partial<Restriction>): void {
    for (const [measure, until] of Object.entries(change)) {
      for (const mark of [byName(member), byDevice(member)]) {
        this.until.set(`${measure} ${mark}`, until);
      }
    }
  }

  of(member: Member): Restriction {
    // A guest who was stopped on their phone silences no moderator.
    const marks = [byName(member), ...(member.rank < ADMIN_RANK ? [byDevice(member)] : [])];
    const until = (measure: keyof Restriction) =>
      Math.max(...marks.map((mark) => this.until.get(`${measure} ${mark}`) ?? 0));
    return { mutedUntil: until('mutedUntil'), cameraOffUntil: until('cameraOffUntil') };
  }

  /** Returns whether any has come to its end. */
  expire(now: number): boolean {
    const over = [...this.until].filter(([, until]) => until <= now);
    for (const [key] of over) this.until.delete(key);
    return over.length > 0;
  }
}
