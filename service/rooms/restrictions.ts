import { type Recognition, recognises } from './bans';
import type { Member } from './member';
import { ADMIN_RANK } from './rights';

/** Until when a moderator's measure holds: `Infinity` for no end, 0 for none. */
export interface Restriction {
  /** No writing, no private messages, no speech. */
  readonly mutedUntil: number;
  readonly cameraOffUntil: number;
}

export const UNRESTRICTED: Restriction = { mutedUntil: 0, cameraOffUntil: 0 };

interface Stop extends Recognition {
  readonly measure: keyof Restriction;
  readonly until: number;
}

/** Leaving and coming back lifts no measure, nor does another name on the same device. */
export class Restrictions {
  private stops: readonly Stop[] = [];

  set(member: Member, change: Partial<Restriction>): void {
    const { nameId, origin } = member;
    for (const measure of Object.keys(change) as (keyof Restriction)[]) {
      const until = change[measure] ?? 0;
      // Whoever is freed is free, also of what they were stopped for under another name.
      const isOver = (stop: Stop) => (until ? stop.nameId === nameId : isFor(stop, member));
      const others = this.stops.filter((stop) => stop.measure !== measure || !isOver(stop));
      const stop = { by: 'member', nameId, origin, measure, until } as const;
      this.stops = until ? [...others, stop] : others;
    }
  }

  of(member: Member): Restriction {
    const stops = this.stops.filter((stop) => isFor(stop, member));
    const until = (measure: keyof Restriction) =>
      Math.max(0, ...stops.map((stop) => (stop.measure === measure ? stop.until : 0)));
    return { mutedUntil: until('mutedUntil'), cameraOffUntil: until('cameraOffUntil') };
  }

  /** Returns whether any has come to its end. */
  expire(now: number): boolean {
    const before = this.stops.length;
    this.stops = this.stops.filter(({ until }) => until > now);
    return this.stops.length < before;
  }
}

/** A guest who was stopped on their phone silences no moderator. */
function isFor(stop: Stop, { nameId, rank, origin }: Member): boolean {
  return stop.nameId === nameId || (rank < ADMIN_RANK && recognises(stop, nameId, origin));
}
