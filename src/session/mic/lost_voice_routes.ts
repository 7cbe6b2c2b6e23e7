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
 * How long a speaker whom nobody hears keeps the mic: networks recover, and phones may still connect
 * directly.
 */
const MAX_UNHEARD_MS = 40_000;
/** A relay that has restarted may have forgotten this phone's keys. Only a new connection gets new ones. */
const RENEW_KEYS_AFTER_MS = 8000;
const MIN_KEYS_GAP_MS = 300_000;

/** What is known about the relay during the stay. */
export const relayStateOf = perOwner<RoomState, RelayHistory & { keysRequestedAt: number }>(() => ({
  hasResponded: false,
  keysRequestedAt: Number.NEGATIVE_INFINITY,
}));

/**
 * Reacts to voices that don't arrive: gives the mic back, or reconnects to get new keys. The returned
 * function has to be called whenever the routes are updated.
 */
export function handleLostVoiceRoutes(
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
