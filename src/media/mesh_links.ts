/** More would cost a phone its battery. */
const MAX_LINKS = 30;

export interface MeshMembers {
  readonly own: number;
  /** Name ids of whoever is on the mic, 0 for somebody who is not among the members. */
  readonly speakers: readonly number[];
  /** Name ids of the others who hear the room. */
  readonly listeners: readonly number[];
}

/**
 * With whom this phone is linked. In a crowd all phones choose the same members, the speakers and
 * some listeners: a listener is only helped who has a link to everybody who speaks.
 */
export function linksOf({ own, speakers, listeners }: MeshMembers): ReadonlySet<number> {
  const ascending = [...listeners].sort((a, b) => a - b);
  const linked = new Set([...speakers, ...ascending].slice(0, MAX_LINKS + 1));
  linked.delete(0);
  if (!linked.delete(own)) return new Set();
  return speakers.includes(own) ? linked : new Set(speakers.filter((id) => linked.has(id)));
}

/** Of two speakers the one with the lower name id offers, else whoever speaks. */
export function leadsTo(other: number, { own, speakers }: MeshMembers): boolean {
  return speakers.includes(own) && (!speakers.includes(other) || own < other);
}
