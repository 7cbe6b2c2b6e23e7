import { reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import {
  type MouseEvent,
  memo,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { PrivateLine, PublicLine } from '../../../../model/lines';
import type { ObservableList } from '../../../../model/observable_list';
import { isUnsent } from '../../../../session/chat/delivery';
import { personalSettings } from '../../../../settings/personal_settings';
import { moveFocusInto } from '../../../../ui/focus_management';
import { tapPosition } from '../../../../ui/menu/menu_position';
import { useRoom } from '../../room_context';
import { showLineActions } from '../line_actions';
import { AutoScroll } from './auto_scroll';
import { AfterOpening } from './foldable';
import { indexOfKey, linesOf, rangeFrom } from './line_range';
import { MessageItem } from './message_item';
import { ScrollAnchor } from './scroll_anchor';
import { type Line, ShownLines } from './shown_lines';
import { SystemEvent } from './system_event';
import styles from './timeline.module.css';
import { sayUnseen } from './unseen_lines';

interface TimelineProps {
  /** What holds its lines, maybe among others. */
  readonly lines: ObservableList<PublicLine> | ObservableList<PrivateLine>;
  readonly name: string;
  /** The same one for as long as the timeline is on the screen. */
  readonly conversationId: number;
  /** Stands in while there are no lines. */
  readonly empty: ReactNode;
}

/** The lines of the public chat or of a private conversation; only those around the view are drawn. */
export const Timeline = observer(({ lines, name, conversationId, empty }: TimelineProps) => {
  const { timeline } = useRoom();
  const [filter] = useState(() => new ShownLines(conversationId));
  // Begins where the user left the timeline, else at its end.
  const [initial] = useState(() => {
    const savedPosition = timeline.savedPositions.get(conversationId);
    const all = filter.of(lines.rows);
    const firstIndex = savedPosition ? indexOfKey(all, savedPosition.key) : all.length;
    const range = firstIndex < all.length ? rangeFrom(all, firstIndex) : null;
    return { above: savedPosition?.above ?? 0, range, drawn: linesOf(all, range) };
  });
  const [drawn, setDrawn] = useState(initial.drawn);
  const newestKnownKey = useRef(0);
  const items = useMemo(
    () =>
      drawn.lines.map((line) => (
        <TimelineLine key={line.key} line={line} newestKnownKey={newestKnownKey} />
      )),
    [drawn],
  );

  const scroller = useRef<HTMLDivElement>(null);
  const spacer = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLOListElement>(null);
  const autoScroll = useRef<AutoScroll>(null);
  const resizes = useRef<ResizeObserver>(null);
  const [afterOpening] = useState(() => (text: Element) => autoScroll.current?.opened(text));
  useLayoutEffect(() => {
    if (!scroller.current || !spacer.current || !list.current) return;
    const anchor = new ScrollAnchor(scroller.current, spacer.current, list.current);
    anchor.begin(drawn.older, initial.above);
    const getShownLines = () => filter.of(lines.observed());
    const newAutoScroll = new AutoScroll(
      anchor,
      timeline,
      getShownLines,
      drawn,
      initial.range,
      setDrawn,
    );
    autoScroll.current = newAutoScroll;
    resizes.current = new ResizeObserver(() => newAutoScroll.resized());
    resizes.current.observe(scroller.current);
    resizes.current.observe(list.current);
    // At once, too: lines may have come since the first drawing began.
    const unfollow = reaction(getShownLines, () => newAutoScroll.changed(), {
      equals: () => false,
      fireImmediately: true,
    });
    const stopAnnouncing = sayUnseen(getShownLines, timeline, newestKnownKey);
    const detach = timeline.attach(() => newAutoScroll.glideToEnd());
    return () => {
      detach();
      unfollow();
      stopAnnouncing();
      resizes.current?.disconnect();
      const position = newAutoScroll.end();
      if (position) timeline.savedPositions.set(conversationId, position);
      else timeline.savedPositions.delete(conversationId);
    };
  }, []);
  useLayoutEffect(() => {
    autoScroll.current?.redrawn(drawn);
    newestKnownKey.current = Math.max(newestKnownKey.current, drawn.lines.at(-1)?.key ?? 0);
    if (!list.current) return;
    // Long lines get their button now. Of a list that is then as high as before, only a new look tells.
    resizes.current?.unobserve(list.current);
    resizes.current?.observe(list.current);
  }, [drawn]);

  useEffect(() => moveFocusInto(scroller.current!), []);

  return (
    <div
      aria-label={name}
      // Who reads older lines is not interrupted by new ones.
      aria-live={timeline.showScrollDown ? 'off' : 'polite'}
      className={styles.timeline}
      onScroll={() => autoScroll.current?.scrolled()}
      ref={scroller}
      role="log"
      style={{
        fontSize: personalSettings.fontSize,
        fontWeight: personalSettings.fontBold ? 600 : undefined,
      }}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: Keys scroll it also where no line has a button.
      tabIndex={0}
    >
      {drawn.older + drawn.lines.length + drawn.newer === 0 && empty}
      <div ref={spacer} />
      <AfterOpening value={afterOpening}>
        <ol ref={list}>{items}</ol>
      </AfterOpening>
      {/* Who uses a screen reader goes on here, beside the newest line. */}
      <section aria-label={name} className={styles.end} tabIndex={-1} />
    </div>
  );
});

/** Not for a control in it, and not the end of selecting its text. */
function opensLineActions({ nativeEvent }: MouseEvent): boolean {
  // The path as it was: the control may have drawn itself anew since.
  const control = nativeEvent.composedPath().find((part) => part instanceof HTMLButtonElement);
  const isSelecting = getSelection()?.isCollapsed === false;
  return control ? control.ariaHasPopup === 'menu' : !isSelecting;
}

interface TimelineLineProps {
  readonly line: Line;
  /** The key of the newest line that has been drawn, or said. */
  readonly newestKnownKey: RefObject<number>;
}

/** Lines never change: one that is drawn is not looked at again. */
const TimelineLine = memo(({ line, newestKnownKey }: TimelineLineProps) => {
  const { composer } = useRoom();
  // An older one only comes back into sight, as when the keyboard closes: nobody says it again. What becomes of an own
  // message is still to be said.
  const [isNew] = useState(() => line.key > newestKnownKey.current || isUnsent(line));
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: With a keyboard the sender's name opens them.
    <li
      aria-live={isNew ? undefined : 'off'}
      onClick={(event) =>
        opensLineActions(event) && showLineActions(line, composer, tapPosition(event))
      }
      onContextMenu={(event) => {
        event.preventDefault();
        showLineActions(line, composer, { x: event.clientX, y: event.clientY });
      }}
    >
      {line.kind === 'message' ? <MessageItem line={line} /> : <SystemEvent line={line} />}
    </li>
  );
});
