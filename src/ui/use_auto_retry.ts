import { useEffect, useRef, useState } from 'react';
import type { Timer } from '../platform/clock';
import { platform } from '../platform/platform';
import { useIsScreenVisible } from './screen_visibility';

const FIRST_DELAY_MS = 5000;
const MAX_DELAY_MS = 20_000;

/**
 * Retries loading missing data while the screen is visible. The delay increases, because the server
 * may keep sending the same reply.
 */
export function useAutoRetry(isMissing: boolean, load: () => unknown): void {
  const latestLoad = useRef(load);
  latestLoad.current = load;
  const isActive = useIsScreenVisible() && isMissing;
  useEffect(() => {
    if (!isActive) return;
    let timer: Timer | undefined;
    const scheduleRetry = (delay: number) => {
      timer = platform.clock.after(delay, () => {
        latestLoad.current();
        scheduleRetry(Math.min(2 * delay, MAX_DELAY_MS));
      });
    };
    scheduleRetry(FIRST_DELAY_MS);
    // Retries immediately after a network change, since the server may be reachable again.
    const stopFollowing = platform.connectivity.onChange(() => {
      timer?.cancel();
      latestLoad.current();
      scheduleRetry(FIRST_DELAY_MS);
    });
    return () => {
      timer?.cancel();
      stopFollowing();
    };
  }, [isActive]);
}

/**
 * Whether the first request has finished, successfully or not. Stays true during later retries, so
 * that the page doesn't switch back and forth.
 */
export function useFirstLoadFinished(isLoading: boolean): boolean {
  const [hasFinished, setHasFinished] = useState(false);
  useEffect(() => (isLoading ? () => setHasFinished(true) : undefined), [isLoading]);
  return hasFinished || !isLoading;
}
