import type { MeshMembers } from './mesh_links';

/** Who speaks in the room and who hears it, by name id; 0 for somebody who is not among the members. */
export interface VoiceParticipants extends MeshMembers {
  readonly number: string;
  /** Who sits on each seat, null for nobody and for the user. */
  readonly seats: readonly (number | null)[];
  /** Speakers who have muted themselves. */
  readonly muted: readonly number[];
  /** Who is heard over a private call already, 0 for nobody. */
  readonly heardInCall: number;
  readonly isSoundMuted: boolean;
  /** Whether the user speaks, or could. */
  readonly isMicOpen: boolean;
  /** Nobody may hear the user, whatever the relay has said last. */
  readonly isServerSilent: boolean;
}

export const NOBODY: VoiceParticipants = {
  number: '',
  own: 0,
  speakers: [],
  listeners: [],
  seats: [],
  muted: [],
  heardInCall: 0,
  isSoundMuted: false,
  isMicOpen: false,
  isServerSilent: false,
};

/**
 * What the relay does for this phone. Silent is one that can be had and has never said a word: some carry voices
 * nevertheless. Lost is one that has spoken, and answers no more.
 */
export type RelayState = 'pending' | 'available' | 'silent' | 'unavailable' | 'lost';

/** What a link does. It is steady once the other side's voice has come over it for a while. */
export type LinkState = 'connecting' | 'connected' | 'steady' | 'lost';

/** What follows for each of the ways. */
export interface VoiceRoutes {
  /** Who is heard over their link. */
  readonly linked: readonly number[];
  /** Who is heard over a connection of their seat, as numbers from 1. */
  readonly seats: readonly number[];
  readonly isRelayHeard: boolean;
  /** Links carry all voices, or may soon: the relay's sound shall not take the line from them. */
  readonly isRelayYielding: boolean;
  /** The relay carries all voices: on a full line the links can go. */
  readonly isRelayEnough: boolean;
  /** Others are there, and what the user says reaches none of them. */
  readonly isInVain: boolean;
  /** Some may be heard, or hear the user, over the relay alone, which answers no more. */
  readonly isRelayMissed: boolean;
}

/**
 * Who brings which voice to whom, so that each is heard once. The relay brings all in one stream: as long as it has
 * one that doesn't come over a link, it has them all. Where it brings nothing, whoever has a link is heard over that,
 * and everybody else over their seat.
 */
export function chooseVoiceRoutes(
  room: VoiceParticipants,
  { relay, isRelaySounding }: { readonly relay: RelayState; readonly isRelaySounding: boolean },
  links: ReadonlyMap<number, LinkState>,
): VoiceRoutes {
  const { own, speakers, heardInCall, isMicOpen, isServerSilent } = room;
  const linkStateOf = (nameId: number) => links.get(nameId) ?? 'lost';
  const isSteady = (nameId: number) => linkStateOf(nameId) === 'steady';
  const isInCall = (nameId: number) => nameId !== 0 && nameId === heardInCall;
  const isRelayUnavailable = relay === 'unavailable' || relay === 'lost';

  const others = speakers.filter((nameId) => nameId !== own);
  const expected = others.filter((nameId) => !isInCall(nameId));
  const areAllLinked = expected.length > 0 && expected.every(isSteady);
  const routeOf = (nameId: number) => {
    if (room.isSoundMuted) return 'none';
    if (isInCall(nameId)) return 'call';
    if (isSteady(nameId) && (areAllLinked || !isRelaySounding)) return 'link';
    return isRelayUnavailable || relay === 'silent' ? 'seat' : 'relay';
  };
  const seats = room.seats.flatMap((nameId, index) =>
    nameId !== null && routeOf(nameId) === 'seat' ? [index + 1] : [],
  );
  // Nobody can be taken out of the relay's stream for the sake of a private call.
  const unmuted = others.filter((nameId) => !room.muted.includes(nameId));
  const isOnlyCallAudible = unmuted.length > 0 && unmuted.every(isInCall);

  const partners = speakers.includes(own) ? [...others, ...room.listeners] : others;
  const isReachable = (nameId: number) => isSteady(nameId) || linkStateOf(nameId) === 'connected';
  const isNobodyReachable = partners.length > 0 && !partners.some(isReachable);

  return {
    linked: others.filter((nameId) => routeOf(nameId) === 'link'),
    seats,
    isRelayHeard: !areAllLinked && !isOnlyCallAudible,
    isRelayYielding:
      partners.length > 0 && partners.every((nameId) => linkStateOf(nameId) !== 'lost'),
    isRelayEnough: relay === 'available' && !isServerSilent,
    isInVain: isMicOpen && isNobodyReachable && (isRelayUnavailable || isServerSilent),
    isRelayMissed: relay === 'lost' && (isMicOpen || seats.length > 0),
  };
}
