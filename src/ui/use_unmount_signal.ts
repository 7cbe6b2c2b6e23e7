import { useEffect, useState } from 'react';

/**
 * Fires when the component goes. What it has asked for may come later, and is then for nobody; for what
 * opens after a wait there is `rememberScreen`.
 */
export function useUnmountSignal(): AbortSignal {
  const [closing] = useState(() => new AbortController());
  useEffect(() => () => closing.abort(), [closing]);
  return closing.signal;
}
