import { forAnybody, forMember, type Operations } from './caller';

/** The stickers and entrance effects in the store, and those that the caller's account owns. */
export const store: Operations = {
  STORE_VDD_CATALOG: forAnybody({}, () => ({ items: [] })),
  STORE_VDD_PACKS: forAnybody({}, () => ({ packs: [] })),
  STORE_ENTRANCE_CATALOG: forAnybody({}, ({ state }) => ({ items: state.store.entrances })),

  // Restricted to members of a room, since only they have confirmed that the name is theirs.
  STORE_VDD_OWNED: forMember({}, () => ({ owned: [] })),
  STORE_VDD_PACKS_OWNED: forMember({}, () => ({ ownedPacks: [] })),
  STORE_ENTRANCE_OWNED: forMember({}, ({ state, member }) => ({
    owned: state.store.entrancesOf(member.nameId).map(({ assetRef }) => assetRef),
    selected: state.store.boundEntrance(member.nameId)?.assetRef ?? '',
  })),
};
