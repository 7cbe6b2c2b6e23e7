/*
 * Connects a media query to React, which renders again when the result changes.
 */
import { useCallback, useSyncExternalStore } from 'react';

/** Whether the screen currently matches the media query. */
export function useMediaQuery(query: string): boolean {
  // Kept for the same query, since React subscribes again whenever it gets a different function.
  const subscribe = useCallback(
    (onChange: () => void) => {
      const media = matchMedia(query);
      media.addEventListener('change', onChange);
      return () => media.removeEventListener('change', onChange);
    },
    [query],
  );
  return useSyncExternalStore(subscribe, () => matchMedia(query).matches);
}
