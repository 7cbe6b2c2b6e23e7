import { useEffect, useRef, useState } from 'react';
import { platform } from '../platform/platform';
import { useInFront } from './in_front';

const PAUSE_MS = 5000;

/** While somebody looks at the place of what a server should have told, it is asked for again by itself. */
export function useKeepTrying(isMissing: boolean, ask: () => unknown): void {
  const latest = useRef(ask);
  latest.current = ask;
  const isAwaited = useInFront() && isMissing;
  useEffect(() => {
    if (!isAwaited) return;
    const timer = platform.clock.every(PAUSE_MS, () => latest.current());
    return () => timer.cancel();
  }, [isAwaited]);
}

/** Whether the first answer has come or failed. While it is asked for again and again, the page stands still. */
export function useWasAsked(isOnWay: boolean): boolean {
  const [wasAsked, setWasAsked] = useState(false);
  useEffect(() => (isOnWay ? () => setWasAsked(true) : undefined), [isOnWay]);
  return wasAsked || !isOnWay;
}
