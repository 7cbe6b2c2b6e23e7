import { useEffect, useState } from 'react';

/**
 * Fires when the component goes. What it has asked for may come later, and then opens nothing over
 * what the user has gone to.
 */
export function useClosing(): AbortSignal {
  const [closing] = useState(() => new AbortController());
  useEffect(() => () => closing.abort(), [closing]);
  return closing.signal;
}
