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

interface ActiveRestriction extends Recognition {
  readonly measure: keyof Restriction;
  readonly until: number;
}

/** Leaving and coming back lifts no measure, nor does another name on the same device. */
export class Restrictions {
  private active: readonly ActiveRestriction[] = [];

  set(member: Member, change: Partial<Restriction>): void {
    const { nameId, origin } = member;
    for (const measure of Object.keys(change) as (keyof Restriction)[]) {
      const until = change[measure] ?? 0;
      // Whoever is freed is free, also of what they were stopped for under another name.
      const isReplaced = (restriction: ActiveRestriction) =>
        until ? restriction.nameId === nameId : appliesTo(restriction, member);
      const others = this.active.filter(
        (restriction) => restriction.measure !== measure || !isReplaced(restriction),
      );
      const restriction = { by: 'member', nameId, origin, measure, until } as const;
      this.active = until ? [...others, restriction] : others;
    }
  }

  of(member: Member): Restriction {
    const active = this.active.filter((restriction) => appliesTo(restriction, member));
    const until = (measure: keyof Restriction) =>
      Math.max(
        0,
        ...active.map((restriction) => (restriction.measure === measure ? restriction.until : 0)),
      );
    return { mutedUntil: until('mutedUntil'), cameraOffUntil: until('cameraOffUntil') };
  }

  /** Returns whether any has come to its end. */
  expire(now: number): boolean {
    const before = this.active.length;
    this.active = this.active.filter(({ until }) => until > now);
    return this.active.length < before;
  }
}

/** A guest who was stopped on their phone silences no moderator. */
function appliesTo(restriction: ActiveRestriction, { nameId, rank, origin }: Member): boolean {
  return (
    restriction.nameId === nameId || (rank < ADMIN_RANK && recognises(restriction, nameId, origin))
  );
}
