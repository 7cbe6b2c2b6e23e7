import { reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { PrivateLine, PublicLine } from '../../../../model/lines';
import type { Table } from '../../../../model/table';
import { GeneralSetCtrl } from '../../../../settings/general_set_ctrl';
import { messageOf } from '../../../../text/chat_message';
import { systemLineOf } from '../../../../text/system_line';
import { tagValue } from '../../../../text/tags';
import { useRoom } from '../../room_context';
import { FollowScroll } from './follow_scroll';
import { indexOfKey, linesOf, rangeFrom } from './line_range';
import { MessageItem } from './message_item';
import { isSystemLine, type Line, ShownLines, typeOf } from './shown_lines';
import { SteadyPlace } from './steady_place';
import { SystemEvent } from './system_event';
import styles from './timeline.module.css';

interface TimelineProps {
  /** The same ones for as long as the timeline is on the screen. */
  readonly lines: Table<PublicLine> | Table<PrivateLine>;
  readonly name: string;
  /** Its id; "" for the public chat. */
  readonly conversation: string;
  /** Stands in while there are no lines. */
  readonly empty: ReactNode;
}

/** The lines of the public chat or of a private conversation; only those around the view are drawn. */
export const Timeline = observer(({ lines, name, conversation, empty }: TimelineProps) => {
  const { timeline } = useRoom();
  const [filter] = useState(() => new ShownLines());
  // Begins where the user left the timeline, else at its end.
  const [start] = useState(() => {
    const place = timeline.places.get(conversation);
    const all = filter.of(lines.rows);
    const at = place ? indexOfKey(all, place.key) : all.length;
    const range = at < all.length ? rangeFrom(all, at) : null;
    return { above: place?.above ?? 0, range, drawn: linesOf(all, range) };
  });
  const [drawn, setDrawn] = useState(start.drawn);
  const items = useMemo(
    () =>
      drawn.lines.map((line) => (
        <li key={line.key}>
          <TimelineLine line={line} />
        </li>
      )),
    [drawn],
  );

  const scroller = useRef<HTMLDivElement>(null);
  const space = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLOListElement>(null);
  const follow = useRef<FollowScroll>(null);
  useLayoutEffect(() => {
    if (!scroller.current || !space.current || !list.current) return;
    const place = new SteadyPlace(scroller.current, space.current, list.current);
    place.begin(drawn.older, start.above);
    const shown = () => filter.of(lines.watched());
    const scroll = new FollowScroll(place, timeline, shown, drawn, start.range, setDrawn);
    follow.current = scroll;
    const resizes = new ResizeObserver(() => scroll.resized());
    resizes.observe(scroller.current);
    resizes.observe(list.current);
    // At once, too: lines may have come since the first drawing began.
    const unfollow = reaction(shown, () => scroll.changed(), {
      equals: () => false,
      fireImmediately: true,
    });
    const detach = timeline.attach(() => scroll.glideToEnd());
    return () => {
      detach();
      unfollow();
      resizes.disconnect();
      const left = scroll.end();
      if (left) timeline.places.set(conversation, left);
      else timeline.places.delete(conversation);
    };
  }, []);
  useLayoutEffect(() => follow.current?.redrawn(drawn), [drawn]);

  return (
    <div
      aria-label={name}
      // Who reads older lines is not interrupted by new ones.
      aria-live={timeline.showScrollDown ? 'off' : 'polite'}
      className={styles.timeline}
      onScroll={() => follow.current?.scrolled()}
      ref={scroller}
      role="log"
      style={{
        fontSize: GeneralSetCtrl.currentRoomTextSize(),
        fontWeight: GeneralSetCtrl.current.fontBold ? 600 : undefined,
      }}
    >
      {drawn.older + drawn.lines.length + drawn.newer === 0 && empty}
      <div ref={space} />
      <ol ref={list}>{items}</ol>
    </div>
  );
});

/** A line may change in place; what it shows is read at every repaint, and drawn when it differs. */
function TimelineLine({ line }: { readonly line: Line }) {
  const type = typeOf(line);
  if (isSystemLine(type)) {
    const time = 'Pup_Time' in line ? line.Pup_Time : line.Pri_Time;
    return <SystemEvent line={systemLineOf(line)} time={time} type={type} />;
  }
  const message = messageOf(line);
  if (!message) return null;
  const notSent = 'Pri_Tag' in line ? tagValue(line.Pri_Tag, 'notSent') : '';
  return <MessageItem isPrivate={'Pri_Tag' in line} message={message} notSent={notSent} />;
}
