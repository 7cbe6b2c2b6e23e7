import { reaction } from 'mobx';
import { tr } from '../../../../i18n/translations';
import { conversationInFront } from '../../../../session/in_sight';
import { say } from '../../../../ui/say';
import { isWriting } from '../../../../ui/writing';
import type { TimelineScroll } from '../../timeline_scroll';
import { spokenText } from './line_text';
import type { Line } from './shown_lines';

/**
 * Says new lines to whoever writes while older ones are in sight. Who only reads there hears once that there are some,
 * and of the newest lines the timeline says the words itself.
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
      if (!isReadingOlder || conversationInFront() === null) return;
      const texts = lines
        .slice(known + 1)
        .map(spokenText)
        .filter(Boolean);
      if (isWriting()) {
        for (const text of texts) say(text);
        setKnown(last);
      } else if (texts.length > 0 && !isTold) {
        say(tr('scroll_to_newest'));
        isTold = true;
      }
    },
    { equals: () => false },
  );
}
