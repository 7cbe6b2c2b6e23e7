import type { MeshMembers } from './mesh_links';

/**
 * The speakers of a room and the members who hear them, by name id. 0 stands for one who is missing
 * from the member list.
 */
export interface VoiceParticipants extends MeshMembers {
  readonly roomNumber: string;
  /** The speaker on each seat; null if the seat is empty or the user's own. */
  readonly seats: readonly (number | null)[];
  /** Speakers who have muted themselves. */
  readonly mutedSpeakers: readonly number[];
  /** The speaker whom the user already hears in a private call, 0 for none. */
  readonly heardInCall: number;
  readonly isSoundMuted: boolean;
  /** Whether the user speaks, or could at any time. */
  readonly isMicOpen: boolean;
  /** The server has fallen silent: perhaps nobody hears the user, even if the relay seemed fine. */
  readonly isServerSilent: boolean;
}

export const NO_PARTICIPANTS: VoiceParticipants = {
  roomNumber: '',
  ownNameId: 0,
  speakers: [],
  listeners: [],
  seats: [],
  mutedSpeakers: [],
  heardInCall: 0,
  isSoundMuted: false,
  isMicOpen: false,
  isServerSilent: false,
};

/**
 * What the relay does for this phone. A `silent` one is available but has sent nothing yet. It may
 * still carry voices, as some relays never answer probes. A `lost` one has answered before and no
 * longer does.
 */
export type RelayState = 'pending' | 'available' | 'silent' | 'unavailable' | 'lost';

/** A link is `steady` once the other side's voice has arrived over it for a while. */
export type LinkState = 'connecting' | 'connected' | 'steady' | 'lost';

/** Which connection carries each voice, and what this means for the relay and the links. */
export interface VoiceRoutes {
  /** Speakers who are heard over their link. */
  readonly linkedSpeakers: readonly number[];
  /** Seats, numbered from 1, whose speakers are heard over the connection of the seat. */
  readonly seats: readonly number[];
  readonly isRelayHeard: boolean;
  /** The links carry all voices, or may soon: the relay's audio must not take their bandwidth. */
  readonly isRelayYielding: boolean;
  /** The relay carries all voices, so links can be closed if there isn't enough bandwidth. */
  readonly isRelaySufficient: boolean;
  /** There are others in the room, but none of them can hear the user. */
  readonly isUserUnheard: boolean;
  /** Some speakers, or the user, may be heard only over the relay, which no longer answers. */
  readonly isLostRelayNeeded: boolean;
}

/**
 * Chooses a connection for each voice, so that each is heard exactly once. The relay sends all voices
 * in one stream: if one of them doesn't arrive over a link, the relay plays them all. While the relay
 * sends nothing, speakers with a link are heard over that, and the others over their seat.
 */
export function chooseVoiceRoutes(
  room: VoiceParticipants,
  { relay, isRelayPlaying }: { readonly relay: RelayState; readonly isRelayPlaying: boolean },
  links: ReadonlyMap<number, LinkState>,
): VoiceRoutes {
  const { ownNameId, speakers, heardInCall, isMicOpen, isServerSilent } = room;
  const linkStateOf = (nameId: number) => links.get(nameId) ?? 'lost';
  const isSteady = (nameId: number) => linkStateOf(nameId) === 'steady';
  const isInCall = (nameId: number) => nameId !== 0 && nameId === heardInCall;
  const isRelayUnavailable = relay === 'unavailable' || relay === 'lost';

  const others = speakers.filter((nameId) => nameId !== ownNameId);
  const expected = others.filter((nameId) => !isInCall(nameId));
  const areAllLinked = expected.length > 0 && expected.every(isSteady);
  const routeOf = (nameId: number) => {
    if (room.isSoundMuted) return 'none';
    if (isInCall(nameId)) return 'call';
    if (isSteady(nameId) && (areAllLinked || !isRelayPlaying)) return 'link';
    return isRelayUnavailable || relay === 'silent' ? 'seat' : 'relay';
  };
  const seats = room.seats.flatMap((nameId, index) =>
    nameId !== null && routeOf(nameId) === 'seat' ? [index + 1] : [],
  );
  // The relay's stream can't leave out the speaker whom the user already hears in a call. So the relay
  // is muted if nobody else speaks.
  const unmuted = others.filter((nameId) => !room.mutedSpeakers.includes(nameId));
  const isOnlyCallAudible = unmuted.length > 0 && unmuted.every(isInCall);

  const partners = speakers.includes(ownNameId) ? [...others, ...room.listeners] : others;
  const isReachable = (nameId: number) => isSteady(nameId) || linkStateOf(nameId) === 'connected';
  const isNobodyReachable = partners.length > 0 && !partners.some(isReachable);

  return {
    linkedSpeakers: others.filter((nameId) => routeOf(nameId) === 'link'),
    seats,
    isRelayHeard: !areAllLinked && !isOnlyCallAudible,
    isRelayYielding:
      partners.length > 0 && partners.every((nameId) => linkStateOf(nameId) !== 'lost'),
    isRelaySufficient: relay === 'available' && !isServerSilent,
    isUserUnheard: isMicOpen && isNobodyReachable && (isRelayUnavailable || isServerSilent),
    isLostRelayNeeded: relay === 'lost' && (isMicOpen || seats.length > 0),
  };
}
