import { useSyncExternalStore } from 'react';

/** As in the styles of this folder. */
const WIDE = '(min-width: 900px)';

/** Whether there is space for the members beside the chat. */
export function useWideWindow(): boolean {
  return useSyncExternalStore(follow, () => matchMedia(WIDE).matches);
}

function follow(tell: () => void): () => void {
  const window = matchMedia(WIDE);
  window.addEventListener('change', tell);
  return () => window.removeEventListener('change', tell);
}
