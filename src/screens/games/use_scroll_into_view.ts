import { type RefObject, useEffect, useRef } from 'react';

/** For pages with an open game above a list of games: scrolls to each game that opens. */
export function useScrollIntoView(gameId: string | undefined): RefObject<HTMLDivElement | null> {
  const top = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (gameId) top.current?.scrollIntoView();
  }, [gameId]);
  return top;
}
