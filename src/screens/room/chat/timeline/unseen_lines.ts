import { reaction } from 'mobx';
import { tr } from '../../../../i18n/translations';
import { PUBLIC_ROOM } from '../../../../model/conversations';
import { conversationInFront } from '../../../../session/in_sight';
import { say, sayOneOfMany } from '../../../../ui/say';
import { isWriting } from '../../../../ui/writing';
import type { TimelineScroll } from '../../timeline_scroll';
import { spokenText } from './line_text';
import type { Line } from './shown_lines';

/** By then a new line is drawn, also by a busy phone. */
const DRAWN_MS = 300;

/**
 * Says new lines to whoever writes while older ones are in sight. Who only reads there hears once that there are new
 * messages, which is said of private ones anyway. Of the newest lines the timeline says the words itself.
 */
export function sayUnseen(
  shown: () => readonly Line[],
  timeline: TimelineScroll,
  setKnown: (key: number) => void,
): () => void {
  let last = shown().at(-1)?.key ?? 0;
  let isTold = false;
  return reaction(
    () => [shown(), timeline.showScrollDown] as const,
    ([lines, isReadingOlder]) => {
      const known = lines.findLastIndex(({ key }) => key <= last);
      last = lines.at(-1)?.key ?? last;
      isTold &&= isReadingOlder;
      // With something else over the chat they write there.
      const inFront = conversationInFront();
      if (!isReadingOlder || inFront === null) return;
      const news = lines.slice(known + 1);
      if (isWriting()) {
        for (const line of news) {
          const text = spokenText(line);
          const isOneOfMany = line.kind === 'message' && inFront === PUBLIC_ROOM;
          if (text) (isOneOfMany ? sayOneOfMany : say)(text);
        }
        setKnown(last);
      } else if (
        !isTold &&
        inFront === PUBLIC_ROOM &&
        news.some(({ kind }) => kind === 'message')
      ) {
        say(tr('scroll_to_newest'));
        isTold = true;
      }
    },
    // A line may come into sight until then, or below the edge.
    { equals: () => false, delay: DRAWN_MS },
  );
}
