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
  /** The scroll container, which may have other content above the cards. */
  readonly scroller: RefObject<HTMLElement | null>;
}

/** A virtualized list of room cards, with two columns on wide screens. */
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
            // No `key`, so that React reuses a card for another room instead of remounting it. That is fast enough
            // to filter the list on every keystroke.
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

/** The number of cards to render before the layout is measured: enough to fill the screen in any orientation. */
function initialCardCount(): number {
  return Math.ceil(Math.max(screen.width, screen.height) / CARD_HEIGHT);
}

/** The height of the content above the list in its scroll container, in pixels. */
function useSpaceAbove(
  list: RefObject<HTMLElement | null>,
  scroller: RefObject<HTMLElement | null>,
): number {
  const [space, setSpace] = useState(0);
  // Must run in an effect: the scroll container's ref isn't set until the whole page has mounted.
  useEffect(() => {
    const measure = () => setSpace(list.current?.offsetTop ?? 0);
    const observer = new ResizeObserver(measure);
    for (const child of scroller.current?.children ?? []) observer.observe(child);
    return () => observer.disconnect();
  }, [list, scroller]);
  return space;
}
