/** The maximum number of links per phone. More would drain the battery. */
const MAX_LINKS = 30;

export interface MeshMembers {
  readonly ownNameId: number;
  /** Name ids of the speakers; 0 for a speaker who is missing from the member list. */
  readonly speakers: readonly number[];
  /** Name ids of the other members who listen to the room. */
  readonly listeners: readonly number[];
}

/**
 * Chooses the members to whom this phone has a link. In a crowded room, all phones choose the same
 * members: the speakers and some of the listeners. Links are useful to a listener only if they have one
 * to every speaker.
 */
export function chooseMeshLinks({
  ownNameId,
  speakers,
  listeners,
}: MeshMembers): ReadonlySet<number> {
  const ascending = [...listeners].sort((a, b) => a - b);
  const linked = new Set([...speakers, ...ascending].slice(0, MAX_LINKS + 1));
  linked.delete(0);
  if (!linked.delete(ownNameId)) return new Set();
  return speakers.includes(ownNameId) ? linked : new Set(speakers.filter((id) => linked.has(id)));
}

/**
 * Whether this phone sends the offer. Speakers send offers to listeners; between two speakers, the one
 * with the lower name id sends the offer.
 */
export function sendsOfferTo(other: number, { ownNameId, speakers }: MeshMembers): boolean {
  return speakers.includes(ownNameId) && (!speakers.includes(other) || ownNameId < other);
}
