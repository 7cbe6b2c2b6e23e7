import type { MeshMembers } from './mesh_links';

/**
 * A room's speakers and the members who hear them, by name id. 0 stands for a speaker who is missing
 * from the member list.
 */
export interface VoiceParticipants extends MeshMembers {
  readonly roomNumber: string;
  /** The name id of the speaker on each seat; null if the seat is empty or the user's own. */
  readonly seats: readonly (number | null)[];
  /** Speakers who have muted themselves. */
  readonly mutedSpeakers: readonly number[];
  /** The speaker whom the user already hears in a private call; 0 for none. */
  readonly heardInCall: number;
  readonly isSoundMuted: boolean;
  /** Whether the user is speaking, or could start at any time. */
  readonly isMicOpen: boolean;
  /**
   * Whether the server has stopped responding. Then perhaps nobody hears the user, even if the relay
   * seems fine.
   */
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
 * The state of the relay for this phone. A `silent` relay is available but hasn't sent anything yet. It
 * may still carry voices, because some relays never answer probes. A `lost` relay has responded before
 * but no longer does.
 */
export type RelayState = 'pending' | 'available' | 'silent' | 'unavailable' | 'lost';

/** A link is `steady` once the other side's voice has arrived over it for a while. */
export type LinkState = 'connecting' | 'connected' | 'steady' | 'lost';

/** Which connection carries each voice, and what follows for the relay and the links. */
export interface VoiceRoutes {
  /** Speakers who are heard over their link. */
  readonly linkedSpeakers: readonly number[];
  /** Seats whose speakers are heard over the seat's own connection, numbered from 1. */
  readonly seats: readonly number[];
  readonly isRelayHeard: boolean;
  /**
   * Whether the relay's audio must leave the bandwidth to the links, because these carry all voices or
   * may do so soon.
   */
  readonly isRelayYielding: boolean;
  /** Whether the relay can carry all voices, so that links can be closed if there isn't enough bandwidth. */
  readonly isRelaySufficient: boolean;
  /** Whether there are other people in the room but none of them can hear the user. */
  readonly isUserUnheard: boolean;
  /** Whether some speakers, or the user, may be heard only over the relay, which no longer responds. */
  readonly isLostRelayNeeded: boolean;
}

/**
 * Chooses a connection for each voice, so that each voice is heard exactly once. The relay sends all
 * voices in one stream, so if a single voice doesn't arrive over a link, the relay plays all of them.
 * While the relay sends nothing, speakers with a link are heard over the link. All others are heard over
 * their seat if the relay is unavailable, lost or `silent`.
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
  // If the only speaker who isn't muted is already heard in a private call, the relay is muted: it can't
  // leave a single speaker out of its stream.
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
