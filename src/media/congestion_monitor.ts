import type { Timer } from '../platform/clock';
import { platform } from '../platform/platform';
import type { PeerLink } from './peer_link';
import type { VoiceRoutes } from './voice_routes';

/** The others tell every few seconds what they lack. */
const CHECK_INTERVAL_MS = 2000;
/** In a row. What the others tell stands for some 5 s, and so counts more than once. */
const MAX_LOSSY_CHECKS = 2;
/** While the relay's sound gives way, the links may still find room. */
const MAX_LOSSY_CHECKS_YIELDING = 5;
/** Of the sound; more is heard as gaps. */
const MAX_LOSS = 0.1;

/** Judges by what gets lost whether the phone's line carries the links, and the relay's sound beside them. */
export class CongestionMonitor {
  isFull = false;
  private checkTimer: Timer | null = null;

  constructor(
    private readonly links: () => readonly PeerLink[],
    private readonly routes: () => VoiceRoutes,
    private readonly onCongested: () => void,
  ) {}

  /** Goes on for as long as the links could be too much. */
  watch(lossyChecks = 0): void {
    // One link beside a relay that gives way has room: reading how it does would cost battery.
    const isUncongested = this.links().length < (this.routes().isRelayYielding ? 2 : 1);
    if (isUncongested || this.isFull) return;
    this.checkTimer ??= platform.clock.after(CHECK_INTERVAL_MS, async () => {
      const connected = this.links().filter(({ isConnected }) => isConnected);
      const losses = await Promise.all(connected.map((link) => link.lostShare()));
      this.checkTimer = null;
      const { isRelayEnough, isRelayYielding } = this.routes();
      const checks = isRelayEnough && isLossTooHigh(losses) ? lossyChecks + 1 : 0;
      this.isFull = checks >= (isRelayYielding ? MAX_LOSSY_CHECKS_YIELDING : MAX_LOSSY_CHECKS);
      if (this.isFull) this.onCongested();
      else this.watch(checks);
    });
  }
}

/** One among several may be lossy by the other side's line. Those over which nothing goes don't count. */
function isLossTooHigh(lossByLink: readonly (number | null)[]): boolean {
  const losses = lossByLink.filter((share) => share !== null);
  const lossyCount = losses.filter((share) => share > MAX_LOSS).length;
  const total = losses.reduce((sum, share) => sum + share, 0);
  const isWidespread = lossyCount > 1 || lossyCount === losses.length;
  return isWidespread && total > losses.length * MAX_LOSS;
}
