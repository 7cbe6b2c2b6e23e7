import { useEffect, useRef, useState } from 'react';
import type { Timer } from '../platform/clock';
import { platform } from '../platform/platform';
import { useIsScreenVisible } from './screen_visibility';

const FIRST_DELAY_MS = 5000;
const MAX_DELAY_MS = 20_000;

/**
 * While somebody looks at the place of what a server should have told, it is asked for again by itself, more seldom
 * each time: it may have nothing else to tell.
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
    // Another network may have what the last one didn't.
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

/** Whether the first answer has come or failed. While it is asked for again and again, the page stands still. */
export function useWasAsked(isLoading: boolean): boolean {
  const [hasLoadedOnce, setHasLoadedOnce] = useState(false);
  useEffect(() => (isLoading ? () => setHasLoadedOnce(true) : undefined), [isLoading]);
  return hasLoadedOnce || !isLoading;
}
