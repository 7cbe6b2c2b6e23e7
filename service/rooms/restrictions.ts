import { matchesPerson, type PersonIdentifier } from './bans';
import type { Member } from './member';
import { ADMIN_RANK } from './rights';

/** When restrictions by moderators end: `Infinity` means never, 0 means that there is no restriction. */
export interface Restriction {
  /** Until this time, the member can't speak or send public or private messages. */
  readonly mutedUntil: number;
  readonly cameraOffUntil: number;
}

export const UNRESTRICTED: Restriction = { mutedUntil: 0, cameraOffUntil: 0 };

interface ActiveRestriction extends PersonIdentifier {
  readonly measure: keyof Restriction;
  readonly until: number;
}

/**
 * The restrictions on a room's members. They still apply if a member
 * returns, or uses another name on the same device.
 */
export class Restrictions {
  private active: readonly ActiveRestriction[] = [];

  set(member: Member, change: Partial<Restriction>): void {
    const { nameId, origin } = member;
    for (const measure of Object.keys(change) as (keyof Restriction)[]) {
      const until = change[measure] ?? 0;
      // Lifting a member's restriction also lifts those that apply because of other names on the same device.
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

  /** Returns whether any restriction has ended. */
  expire(now: number): boolean {
    const before = this.active.length;
    this.active = this.active.filter(({ until }) => until > now);
    return this.active.length < before;
  }
}

/**
 * Whether a restriction applies to a member. A moderator isn't affected by
 * restrictions on guests who use the same device.
 */
function appliesTo(restriction: ActiveRestriction, { nameId, rank, origin }: Member): boolean {
  return (
    restriction.nameId === nameId ||
    (rank < ADMIN_RANK && matchesPerson(restriction, nameId, origin))
  );
}
