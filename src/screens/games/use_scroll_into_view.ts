import { type RefObject, useEffect, useRef } from 'react';

/** Scrolls to each game that opens, on pages that show the open game above a list of games. */
export function useScrollIntoView(gameId: string | undefined): RefObject<HTMLDivElement | null> {
  const top = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (gameId) top.current?.scrollIntoView();
  }, [gameId]);
  return top;
}
