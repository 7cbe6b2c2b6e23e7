import { reaction } from 'mobx';
import { conversationInFront } from '../../../../session/in_sight';
import { say } from '../../../../ui/say';
import { isWriting } from '../../../../ui/writing';
import type { TimelineScroll } from '../../timeline_scroll';
import { spokenText } from './line_text';
import type { Line } from './shown_lines';

/**
 * Says new lines to whoever writes while older ones are in sight. Those who only read there are not interrupted, and
 * of the newest lines the timeline says the words itself.
 */
export function sayUnseen(shown: () => readonly Line[], timeline: TimelineScroll): () => void {
  let last = shown().at(-1)?.key ?? 0;
  return reaction(
    shown,
    (lines) => {
      const known = lines.findLastIndex(({ key }) => key <= last);
      last = lines.at(-1)?.key ?? last;
      // With something else over the chat they write there.
      if (!timeline.showScrollDown || !isWriting() || conversationInFront() === null) return;
      for (const text of lines.slice(known + 1).map(spokenText)) if (text) say(text);
    },
    { equals: () => false },
  );
}
