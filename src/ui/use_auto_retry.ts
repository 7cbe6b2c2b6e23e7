import { useEffect, useRef, useState } from 'react';
import type { Timer } from '../platform/clock';
import { platform } from '../platform/platform';
import { useIsScreenVisible } from './screen_visibility';

const FIRST_PAUSE_MS = 5000;
const LONGEST_PAUSE_MS = 20_000;

/**
 * While somebody looks at the place of what a server should have told, it is asked for again by itself, more seldom
 * each time: it may have nothing else to tell.
 */
export function useAutoRetry(isMissing: boolean, ask: () => unknown): void {
  const latest = useRef(ask);
  latest.current = ask;
  const isAwaited = useIsScreenVisible() && isMissing;
  useEffect(() => {
    if (!isAwaited) return;
    let timer: Timer | undefined;
    const askAfter = (pause: number) => {
      timer = platform.clock.after(pause, () => {
        latest.current();
        askAfter(Math.min(2 * pause, LONGEST_PAUSE_MS));
      });
    };
    askAfter(FIRST_PAUSE_MS);
    // Another network may have what the last one didn't.
    const stopFollowing = platform.connectivity.onChange(() => {
      timer?.cancel();
      latest.current();
      askAfter(FIRST_PAUSE_MS);
    });
    return () => {
      timer?.cancel();
      stopFollowing();
    };
  }, [isAwaited]);
}

/** Whether the first answer has come or failed. While it is asked for again and again, the page stands still. */
export function useWasAsked(isOnWay: boolean): boolean {
  const [wasAsked, setWasAsked] = useState(false);
  useEffect(() => (isOnWay ? () => setWasAsked(true) : undefined), [isOnWay]);
  return wasAsked || !isOnWay;
}
