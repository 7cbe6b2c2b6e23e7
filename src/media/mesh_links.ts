/** More links would drain the phone's battery. */
const MAX_LINKS = 30;

export interface MeshMembers {
  readonly ownNameId: number;
  /** Name ids of the speakers, 0 for one who is missing from the member list. */
  readonly speakers: readonly number[];
  /** Name ids of the other members who hear the room. */
  readonly listeners: readonly number[];
}

/**
 * The members to whom this phone has a link. In a crowd, all phones choose the same ones: the speakers
 * and some of the listeners. Links help a listener only if they have one to every speaker.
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

/** Whether this phone sends the offer. A speaker does; of two speakers, the one with the lower name id. */
export function sendsOfferTo(other: number, { ownNameId, speakers }: MeshMembers): boolean {
  return speakers.includes(ownNameId) && (!speakers.includes(other) || ownNameId < other);
}
