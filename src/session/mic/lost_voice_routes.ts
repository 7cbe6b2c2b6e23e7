import type { KnownRelay } from '../../media/voice_client';
import type { VoiceRoutes } from '../../media/voice_routes';
import type { RoomState } from '../../model/room_state';
import { timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { StateFailure } from '../../remote/failures';
import { perOwner } from '../per_owner';
import type { RoomSession } from '../room_session';
import { giveUpMic } from './mic_requests';

/** For how long somebody may speak whom nobody can hear: networks come back, and phones try to link. */
const MAX_UNHEARD_MS = 40_000;
/** A relay that was started anew may have forgotten this phone's keys, of which each connection gets new ones. */
const RENEW_KEYS_AFTER_MS = 8000;
const MIN_KEYS_GAP_MS = 300_000;

/** The relay, as the stay knows it. */
export const relayOf = perOwner<RoomState, KnownRelay & { keysAskedAt: number }>(() => ({
  hasAnswered: false,
  keysAskedAt: Number.NEGATIVE_INFINITY,
}));

/** What becomes of voices that arrive nowhere. Wants to be told again and again how they go. */
export function followLostVoiceRoutes(
  { scope, transport }: RoomSession,
  relay: ReturnType<typeof relayOf>,
): (routes: VoiceRoutes) => void {
  const giveUp = scope.whenLasting(() => void giveUpMic('mic_not_carried'));
  const renewKeys = scope.whenLasting(() => {
    relay.keysAskedAt = platform.clock.now();
    transport.lose(new StateFailure('The relay no longer knows this phone'));
  });
  return ({ isInVain, isRelayMissed }) => {
    giveUp(isInVain, MAX_UNHEARD_MS);
    const remaining = MIN_KEYS_GAP_MS - timeSince(platform.clock, relay.keysAskedAt);
    renewKeys(isRelayMissed, Math.max(remaining, RENEW_KEYS_AFTER_MS));
  };
}
