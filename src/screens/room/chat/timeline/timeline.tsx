import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Virtualizer, type VirtualizerHandle } from 'virtua';
import type { PrivateLine, PublicLine } from '../../../../model/lines';
import type { Table } from '../../../../model/table';
import { GeneralSetCtrl } from '../../../../settings/general_set_ctrl';
import { messageOf } from '../../../../text/chat_message';
import { systemLineOf } from '../../../../text/system_line';
import { tagValue } from '../../../../text/tags';
import { useRoom } from '../../room_context';
import { FollowScroll } from './follow_scroll';
import { MessageItem } from './message_item';
import { type Line, ShownLines, typeOf } from './shown_lines';
import { SystemEvent } from './system_event';
import styles from './timeline.module.css';

/** Lines that come together are drawn in one pass when all of them lie within so many pixels. */
const DRAWN_AHEAD = 800;

interface TimelineProps {
  readonly lines: Table<PublicLine> | Table<PrivateLine>;
  readonly name: string;
  /** Its id; "" for the public chat. */
  readonly conversation: string;
  /** Stands in while there are no lines. */
  readonly empty: ReactNode;
}

/** The lines of the public chat or of a private conversation; only those in sight are drawn. */
export const Timeline = observer(({ lines, name, conversation, empty }: TimelineProps) => {
  const { timeline } = useRoom();
  const [filter] = useState(() => new ShownLines());
  const shown = filter.of(lines.watched());
  const scroller = useRef<HTMLDivElement>(null);
  const list = useRef<VirtualizerHandle>(null);
  const follow = useRef<FollowScroll>(null);

  // Begins where the user left the timeline, else at its end.
  useLayoutEffect(() => {
    if (!list.current || !scroller.current) return;
    const { places } = timeline;
    const place = places.get(conversation);
    const handle = list.current;
    const start = place ? shown.findIndex((line) => line.key === place.key) : -1;
    const scroll = new FollowScroll(handle, scroller.current, timeline, start < 0);
    follow.current = scroll;
    if (start < 0) scroll.resized();
    else handle.scrollToIndex(start, { offset: place?.above });
    const detach = timeline.attach(() => scroll.glideToEnd());
    return () => {
      detach();
      scroll.end();
      const first = handle.findItemIndex(handle.scrollOffset);
      const key = filter.of(lines.rows)[first]?.key;
      const above = handle.scrollOffset - handle.getItemOffset(first);
      if (scroll.isFollowing || key === undefined) places.delete(conversation);
      else places.set(conversation, { key, above });
    };
  }, []);

  const newest = shown.at(-1)?.key;
  const isFirst = useRef(true);
  useEffect(() => {
    if (!isFirst.current && newest !== undefined) follow.current?.grew();
    isFirst.current = false;
  }, [newest]);

  return (
    <div
      aria-label={name}
      // Who reads older lines is not interrupted by new ones.
      aria-live={timeline.showScrollDown ? 'off' : 'polite'}
      className={styles.timeline}
      ref={scroller}
      role="log"
      style={{
        fontSize: GeneralSetCtrl.currentRoomTextSize(),
        fontWeight: GeneralSetCtrl.current.fontBold ? 600 : undefined,
      }}
    >
      {shown.length === 0 && empty}
      <Virtualizer
        as="ol"
        bufferSize={DRAWN_AHEAD}
        data={shown}
        item="li"
        onResize={() => follow.current?.resized()}
        onScroll={() => follow.current?.scrolled()}
        onScrollEnd={() => follow.current?.rested()}
        ref={list}
      >
        {(line) => <TimelineLine key={line.key} line={line} />}
      </Virtualizer>
    </div>
  );
});

/** A line may change in place; what it shows is read at every repaint, and drawn when it differs. */
function TimelineLine({ line }: { readonly line: Line }) {
  const type = typeOf(line);
  if (type !== 'chat' && type !== 'VideoP') {
    const time = 'Pup_Time' in line ? line.Pup_Time : line.Pri_Time;
    return <SystemEvent line={systemLineOf(line)} time={time} type={type} />;
  }
  const message = messageOf(line);
  if (!message) return null;
  const notSent = 'Pri_Tag' in line ? tagValue(line.Pri_Tag, 'notSent') : '';
  return <MessageItem isPrivate={'Pri_Tag' in line} message={message} notSent={notSent} />;
}
