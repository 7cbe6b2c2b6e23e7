import type { Timer } from '../platform/clock';
import { platform } from '../platform/platform';
import type { PeerLink } from './peer_link';
import type { VoiceRoutes } from './voice_routes';

/** The others tell every few seconds what they lack. */
const CHECK_MS = 2000;
/** In a row. What the others tell stands for some 5 s, and so counts more than once. */
const LOSSY_CHECKS = 2;
/** While the relay's sound gives way, the links may still find room. */
const LOSSY_CHECKS_ALONE = 5;
/** Of the sound; more is heard as gaps. */
const MOST_LOST = 0.1;

/** Judges by what gets lost whether the phone's line carries the links, and the relay's sound beside them. */
export class CongestionMonitor {
  isFull = false;
  private next: Timer | null = null;

  constructor(
    private readonly links: () => readonly PeerLink[],
    private readonly routes: () => VoiceRoutes,
    private readonly onFull: () => void,
  ) {}

  /** Goes on for as long as the links could be too much. */
  watch(lossyChecks = 0): void {
    // One link beside a relay that gives way has room: reading how it does would cost battery.
    const isRoomy = this.links().length < (this.routes().isRelayYielding ? 2 : 1);
    if (isRoomy || this.isFull) return;
    this.next ??= platform.clock.after(CHECK_MS, async () => {
      const standing = this.links().filter(({ isConnected }) => isConnected);
      const lost = await Promise.all(standing.map((link) => link.lostShare()));
      this.next = null;
      const { isRelayEnough, isRelayYielding } = this.routes();
      const checks = isRelayEnough && isTooMuch(lost) ? lossyChecks + 1 : 0;
      this.isFull = checks >= (isRelayYielding ? LOSSY_CHECKS_ALONE : LOSSY_CHECKS);
      if (this.isFull) this.onFull();
      else this.watch(checks);
    });
  }
}

/** One among several may be lossy by the other side's line. Those over which nothing goes don't count. */
function isTooMuch(links: readonly (number | null)[]): boolean {
  const lost = links.filter((share) => share !== null);
  const lossy = lost.filter((share) => share > MOST_LOST).length;
  const all = lost.reduce((sum, share) => sum + share, 0);
  const isShared = lossy > 1 || lossy === lost.length;
  return isShared && all > lost.length * MOST_LOST;
}
