import type { Timer } from '../platform/clock';
import { platform } from '../platform/platform';
import type { PeerLink } from './peer_link';
import type { VoiceRoutes } from './voice_routes';

/** Checking more often is useless: the other phones report their packet loss only every few seconds. */
const CHECK_INTERVAL_MS = 2000;
/**
 * After this many consecutive lossy checks, the connection counts as congested. Several checks can see
 * the same report from another phone, because a report stays current for about 5 s.
 */
const MAX_LOSSY_CHECKS = 2;
/**
 * Used instead of `MAX_LOSSY_CHECKS` while the relay's audio yields. The limit is higher because the
 * links may still get enough bandwidth.
 */
const MAX_LOSSY_CHECKS_YIELDING = 5;
/** The share of lost audio packets above which users hear gaps. */
const MAX_LOSS = 0.1;

/**
 * Uses packet loss to detect that the phone's connection is too slow for the links, or for the links and
 * the relay's audio together.
 */
export class CongestionMonitor {
  isCongested = false;
  private checkTimer: Timer | null = null;

  constructor(
    private readonly links: () => readonly PeerLink[],
    private readonly routes: () => VoiceRoutes,
    private readonly onCongested: () => void,
  ) {}

  /** Checks regularly for as long as the links could overload the connection. */
  watch(lossyChecks = 0): void {
    // While the relay's audio yields, there is always enough bandwidth for a single link, so reading its
    // statistics would only waste battery.
    const isUncongested = this.links().length < (this.routes().isRelayYielding ? 2 : 1);
    if (isUncongested || this.isCongested) return;
    this.checkTimer ??= platform.clock.after(CHECK_INTERVAL_MS, async () => {
      const connected = this.links().filter(({ isConnected }) => isConnected);
      const losses = await Promise.all(connected.map((link) => link.lostShare()));
      this.checkTimer = null;
      const { isRelaySufficient, isRelayYielding } = this.routes();
      const checks = isRelaySufficient && isLossTooHigh(losses) ? lossyChecks + 1 : 0;
      this.isCongested = checks >= (isRelayYielding ? MAX_LOSSY_CHECKS_YIELDING : MAX_LOSSY_CHECKS);
      if (this.isCongested) this.onCongested();
      else this.watch(checks);
    });
  }
}

/**
 * Ignores a single lossy link among several: the other phone's connection may be the cause. Idle links
 * (null) don't count.
 */
function isLossTooHigh(lossByLink: readonly (number | null)[]): boolean {
  const losses = lossByLink.filter((share) => share !== null);
  const lossyCount = losses.filter((share) => share > MAX_LOSS).length;
  const total = losses.reduce((sum, share) => sum + share, 0);
  const isWidespread = lossyCount > 1 || lossyCount === losses.length;
  return isWidespread && total > losses.length * MAX_LOSS;
}
