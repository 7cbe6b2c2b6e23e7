import { useEffect, useRef } from 'react';
import { model } from '../model/model';
import { platform } from '../platform/platform';

const PAUSE_MS = 5000;

/** While somebody looks at the place of what a server should have told, it is asked for again by itself. */
export function useKeepTrying(isMissing: boolean, ask: () => unknown): void {
  const latest = useRef(ask);
  latest.current = ask;
  useEffect(() => {
    if (!isMissing) return;
    const timer = platform.clock.every(PAUSE_MS, () => {
      if (model.isAppInForeground) latest.current();
    });
    return () => timer.cancel();
  }, [isMissing]);
}
