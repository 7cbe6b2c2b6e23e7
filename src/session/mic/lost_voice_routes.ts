import type { RelayHistory } from '../../media/voice_client';
import type { VoiceRoutes } from '../../media/voice_routes';
import type { RoomState } from '../../model/room_state';
import { timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { OperationFailure } from '../../remote/failures';
import { perOwner } from '../per_owner';
import type { RoomSession } from '../room_session';
import { giveUpMic } from './mic_requests';

/**
 * How long a speaker keeps the mic while nobody hears them. In this time the network may recover, or phones
 * may connect directly.
 */
const MAX_UNHEARD_MS = 40_000;
/**
 * After this time without the relay, the client reconnects to get new keys. A relay that has restarted may
 * have forgotten the old ones.
 */
const RENEW_KEYS_AFTER_MS = 8000;
const MIN_KEYS_GAP_MS = 300_000;

/** What is known about the relay during the stay. */
export const relayStateOf = perOwner<RoomState, RelayHistory & { keysRequestedAt: number }>(() => ({
  wasLost: false,
  keysRequestedAt: Number.NEGATIVE_INFINITY,
}));

/**
 * Gives the mic back if nobody hears the user, and reconnects to get new keys if the relay doesn't respond.
 * Call the returned function whenever the routes are updated.
 */
export function createLostRoutesHandler(
  { scope, transport }: RoomSession,
  relay: ReturnType<typeof relayStateOf>,
): (routes: VoiceRoutes) => void {
  const giveUp = scope.createHoldTimer(() => void giveUpMic('mic_not_carried'));
  const renewKeys = scope.createHoldTimer(() => {
    relay.keysRequestedAt = platform.clock.now();
    transport.drop(new OperationFailure('The relay no longer knows this phone'));
  });
  return ({ isUserUnheard, isLostRelayNeeded }) => {
    giveUp(isUserUnheard, MAX_UNHEARD_MS);
    const remaining = MIN_KEYS_GAP_MS - timeSince(platform.clock, relay.keysRequestedAt);
    renewKeys(isLostRelayNeeded, Math.max(remaining, RENEW_KEYS_AFTER_MS));
  };
}
