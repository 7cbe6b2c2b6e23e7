import { type RefObject, useEffect, useRef, useState } from 'react';
import { Virtualizer } from 'virtua';
import type { ListedRoom } from '../../directory/room_list';
import { useMediaQuery } from '../../ui/use_media_query';
import { RoomCard } from './room_card';
import styles from './room_cards.module.css';

const CARD_HEIGHT = 94;

interface RoomCardsProps {
  readonly label: string;
  readonly rooms: readonly ListedRoom[];
  /** What scrolls; the cards may begin below other things in it. */
  readonly scroller: RefObject<HTMLElement | null>;
}

/** Rooms as cards, two side by side where there is the width. Only those in sight are drawn. */
export function RoomCards({ label, rooms, scroller }: RoomCardsProps) {
  const columns = useMediaQuery('(min-width: 1100px)') ? 2 : 1;
  const list = useRef<HTMLElement>(null);
  const spaceAbove = useSpaceAbove(list, scroller);
  return (
    <section aria-label={label} className={styles.list} ref={list}>
      <Virtualizer
        as="ul"
        data={columns === 1 ? rooms : rooms.filter((_, index) => index % 2 === 0)}
        item="li"
        itemSize={CARD_HEIGHT}
        scrollRef={scroller}
        ssrCount={initialCardCount()}
        startMargin={spaceAbove}
      >
        {(first, index) => {
          const second = columns === 2 ? rooms[index * 2 + 1] : undefined;
          return (
            // Without a key, a card that gets another room is written anew, not made anew: a list that
            // follows each typed letter needs that.
            <div className={styles.row}>
              <RoomCard entry={first} />
              {second && <RoomCard entry={second} />}
            </div>
          );
        }}
      </Virtualizer>
    </section>
  );
}

/** Drawn at once, before anything is measured: however the phone is held, nothing is missing. */
function initialCardCount(): number {
  return Math.ceil(Math.max(screen.width, screen.height) / CARD_HEIGHT);
}

/** How far below the top of what scrolls the list begins. */
function useSpaceAbove(
  list: RefObject<HTMLElement | null>,
  scroller: RefObject<HTMLElement | null>,
): number {
  const [space, setSpace] = useState(0);
  // What scrolls may only be there once all is laid out.
  useEffect(() => {
    const measure = () => setSpace(list.current?.offsetTop ?? 0);
    const observer = new ResizeObserver(measure);
    for (const child of scroller.current?.children ?? []) observer.observe(child);
    return () => observer.disconnect();
  }, [list, scroller]);
  return space;
}
