import { useEffect, useEffectEvent } from 'react';
import { tr, withColon } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { announceToScreenReader } from '../../ui/screen_reader';

/** Nobody wants to hear of each letter. */
const PAUSE_MS = 1000;

/**
 * Tells who can't see the list how many of what is wanted, "" for anything, are found there, and how many rooms
 * elsewhere.
 */
export function useAnnounceResults(
  wanted: string,
  list: string,
  count: number,
  elsewhere = 0,
): void {
  const tell = useEffectEvent(() => {
    const found = count > 0 ? `${withColon(list)} ${count}` : tr('no_results');
    announceToScreenReader(
      elsewhere > 0 ? `${found}\n${tr('rooms_elsewhere', { count: elsewhere })}` : found,
    );
  });
  useEffect(() => {
    if (!wanted.trim()) return;
    const timer = platform.clock.after(PAUSE_MS, () => tell());
    return () => timer.cancel();
  }, [wanted]);
}
