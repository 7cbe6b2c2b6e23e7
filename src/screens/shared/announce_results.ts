import { useEffect, useEffectEvent } from 'react';
import { tr, withColon } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { announceToScreenReader } from '../../ui/screen_reader';

/** Results are announced after a pause in typing, not after each letter. */
const TYPING_PAUSE_MS = 1000;

/**
 * Announces to screen reader users how many list entries match the query, and how many rooms in
 * other networks do. Announces nothing if the query is empty.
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
