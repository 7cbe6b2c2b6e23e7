import { reaction } from 'mobx';
import type { RefObject } from 'react';
import { tr } from '../../../../i18n/translations';
import { PUBLIC_ROOM } from '../../../../model/conversations';
import { conversationOnScreen } from '../../../../session/visible_conversation';
import { announceToScreenReader } from '../../../../ui/screen_reader';
import { isTextFieldFocused } from '../../../../ui/soft_keyboard';
import type { TimelineScroll } from '../../timeline_scroll';
import { spokenText } from './line_text';
import type { Line } from './shown_lines';

/**
 * Says new lines to whoever writes while older ones are in sight. Who only reads there hears once that there are new
 * messages, which is said of private ones anyway. Of the newest lines the timeline says the words itself.
 */
export function sayUnseen(
  shown: () => readonly Line[],
  timeline: TimelineScroll,
  /** The key of the newest line that has been drawn, or said. */
  known: RefObject<number>,
): () => void {
  let last = shown().at(-1)?.key ?? 0;
  let isTold = false;
  const isUnseen = () => timeline.showScrollDown && conversationOnScreen() === PUBLIC_ROOM;
  return reaction(
    () => [shown(), timeline.showScrollDown] as const,
    ([lines, isReadingOlder]) => {
      isTold &&= isReadingOlder;
      // Where a new line comes to stand is only known once it is drawn.
      if (!isReadingOlder) return;
      const before = Math.max(last, known.current);
      const news = lines.slice(lines.findLastIndex(({ key }) => key <= before) + 1);
      last = lines.at(-1)?.key ?? last;
      // With something else over the chat they write there.
      const inFront = conversationOnScreen();
      if (inFront === null) return;
      if (isTextFieldFocused()) {
        for (const line of news) {
          const text = spokenText(line);
          const isOneOfMany = line.kind === 'message' && inFront === PUBLIC_ROOM;
          if (text) announceToScreenReader(text, isOneOfMany ? isUnseen : undefined);
        }
        known.current = last;
      } else if (
        !isTold &&
        inFront === PUBLIC_ROOM &&
        news.some(({ kind }) => kind === 'message')
      ) {
        announceToScreenReader(tr('scroll_to_newest'));
        isTold = true;
      }
    },
    { equals: () => false },
  );
}
