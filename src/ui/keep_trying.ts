import { useEffect, useRef } from 'react';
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
