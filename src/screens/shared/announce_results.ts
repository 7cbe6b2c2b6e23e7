import { useEffect, useEffectEvent } from 'react';
import { tr, withColon } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { announceToScreenReader } from '../../ui/screen_reader';

/** Nobody wants to hear of each letter. */
const TYPING_PAUSE_MS = 1000;

/**
 * Tells who can't see the list how many of what is wanted, "" for anything, are found there, and how many rooms
 * elsewhere.
 */
export function useAnnounceResults(
  query: string,
  listName: string,
  count: number,
  otherRoomCount = 0,
): void {
  const announce = useEffectEvent(() => {
    const result = count > 0 ? `${withColon(listName)} ${count}` : tr('no_results');
    announceToScreenReader(
      otherRoomCount > 0
        ? `${result}\n${tr('rooms_elsewhere', { count: otherRoomCount })}`
        : result,
    );
  });
  useEffect(() => {
    if (!query.trim()) return;
    const timer = platform.clock.after(TYPING_PAUSE_MS, () => announce());
    return () => timer.cancel();
  }, [query]);
}
