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
import { announceUnseenLines } from './announce_unseen_lines';
import { AutoScroll } from './auto_scroll';
import { TextUnfoldedContext } from './foldable';
import { type Line, LineFilter } from './line_filter';
import { indexOfKey, linesInRange, rangeFrom } from './line_range';
import { MessageItem } from './message_item';
import { NonMessageLine } from './non_message_line';
import { ScrollAnchor } from './scroll_anchor';
import styles from './timeline.module.css';

interface TimelineProps {
  /** Contains the lines of this timeline, and possibly those of other conversations. */
  readonly lines: ObservableList<PublicLine> | ObservableList<PrivateLine>;
  readonly name: string;
  /** Must not change while the component is mounted. */
  readonly conversationId: number;
  /** Shown while there are no lines. */
  readonly empty: ReactNode;
}

/** The lines of the public chat or of a private conversation. Only lines in or near the view are drawn. */
export const Timeline = observer(({ lines, name, conversationId, empty }: TimelineProps) => {
  const { timeline } = useRoom();
  const [filter] = useState(() => new LineFilter(conversationId));
  // Starts at the saved scroll position if the user has left this timeline before, otherwise at its
  // end.
  const [initial] = useState(() => {
    const savedPosition = timeline.savedPositions.get(conversationId);
    const shownLines = filter.apply(lines.rows);
    const firstIndex = savedPosition
      ? indexOfKey(shownLines, savedPosition.key)
      : shownLines.length;
    const range = firstIndex < shownLines.length ? rangeFrom(shownLines, firstIndex) : null;
    return { above: savedPosition?.above ?? 0, range, drawn: linesInRange(shownLines, range) };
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
  const [onUnfolded] = useState(() => (text: Element) => autoScroll.current?.onTextUnfolded(text));
  useLayoutEffect(() => {
    if (!scroller.current || !spacer.current || !list.current) return;
    const anchor = new ScrollAnchor(scroller.current, spacer.current, list.current);
    anchor.begin(drawn.older, initial.above);
    const getShownLines = () => filter.apply(lines.rows);
    const newAutoScroll = new AutoScroll(
      anchor,
      timeline,
      getShownLines,
      drawn,
      initial.range,
      setDrawn,
    );
    autoScroll.current = newAutoScroll;
    resizes.current = new ResizeObserver(() => newAutoScroll.onResized());
    resizes.current.observe(scroller.current);
    resizes.current.observe(list.current);
    // Also runs immediately, because lines may have been added since the first render began.
    const unfollow = reaction(getShownLines, () => newAutoScroll.onLinesChanged(), {
      equals: () => false,
      fireImmediately: true,
    });
    const stopAnnouncing = announceUnseenLines(getShownLines, timeline, newestKnownKey);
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
    autoScroll.current?.onLinesDrawn(drawn);
    newestKnownKey.current = Math.max(newestKnownKey.current, drawn.lines.at(-1)?.key ?? 0);
    if (!list.current) return;
    // Observes the list again, so that its size is always reported, even if its height is the same
    // as before. This is needed because long lines get their unfold button only now.
    resizes.current?.unobserve(list.current);
    resizes.current?.observe(list.current);
  }, [drawn]);

  useEffect(() => moveFocusInto(scroller.current!), []);

  return (
    <div
      aria-label={name}
      // New lines must not interrupt screen reader users who are reading older ones.
      aria-live={timeline.showScrollDown ? 'off' : 'polite'}
      className={styles.timeline}
      onScroll={() => autoScroll.current?.onScrolled()}
      ref={scroller}
      role="log"
      style={{
        fontSize: personalSettings.fontSize,
        fontWeight: personalSettings.fontBold ? 600 : undefined,
      }}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it can be scrolled with keys even if no line contains a button.
      tabIndex={0}
    >
      {drawn.older + drawn.lines.length + drawn.newer === 0 && empty}
      <div ref={spacer} />
      <TextUnfoldedContext value={onUnfolded}>
        <ol ref={list}>{items}</ol>
      </TextUnfoldedContext>
      {/* Receives the focus, so that screen reader users continue from the newest line. */}
      <section aria-label={name} className={styles.end} tabIndex={-1} />
    </div>
  );
});

/**
 * Whether a click on a line opens its menu. Clicks on buttons other than the sender's name don't, and
 * neither do clicks that end a text selection.
 */
function opensLineActions({ nativeEvent }: MouseEvent): boolean {
  // Uses the path stored in the event, because the control may have been re-rendered since the click.
  const control = nativeEvent.composedPath().find((part) => part instanceof HTMLButtonElement);
  const isSelecting = getSelection()?.isCollapsed === false;
  return control ? control.ariaHasPopup === 'menu' : !isSelecting;
}

interface TimelineLineProps {
  readonly line: Line;
  /** The key of the newest line that has been drawn or announced. */
  readonly newestKnownKey: RefObject<number>;
}

/** Memoized, since line objects never change: lines that are already drawn aren't re-rendered. */
const TimelineLine = memo(({ line, newestKnownKey }: TimelineLineProps) => {
  const { composer } = useRoom();
  // Screen readers don't announce older lines that are drawn again, for example when the keyboard
  // closes. Status changes of unsent messages are still announced.
  const [isNew] = useState(() => line.key > newestKnownKey.current || isUnsent(line));
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: keyboard users open the menu with the sender's name.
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
      {line.kind === 'message' ? <MessageItem line={line} /> : <NonMessageLine line={line} />}
    </li>
  );
});
