import { type RefObject, useEffect, useRef } from 'react';

/** For what lists games and shows one above them: each that opens comes into sight. */
export function useScrollIntoView(gameId: string | undefined): RefObject<HTMLDivElement | null> {
  const top = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (gameId) top.current?.scrollIntoView();
  }, [gameId]);
  return top;
}
