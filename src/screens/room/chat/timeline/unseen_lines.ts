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
  getShownLines: () => readonly Line[],
  timeline: TimelineScroll,
  /** The key of the newest line that has been drawn, or said. */
  newestKnownKey: RefObject<number>,
): () => void {
  let newestKey = getShownLines().at(-1)?.key ?? 0;
  let hasAnnounced = false;
  const isUnseen = () => timeline.showScrollDown && conversationOnScreen() === PUBLIC_ROOM;
  return reaction(
    () => [getShownLines(), timeline.showScrollDown] as const,
    ([lines, isReadingOlder]) => {
      hasAnnounced &&= isReadingOlder;
      // Where a new line comes to stand is only known once it is drawn.
      if (!isReadingOlder) return;
      const previousKey = Math.max(newestKey, newestKnownKey.current);
      const newLines = lines.slice(lines.findLastIndex(({ key }) => key <= previousKey) + 1);
      newestKey = lines.at(-1)?.key ?? newestKey;
      // With something else over the chat they write there.
      const visibleConversation = conversationOnScreen();
      if (visibleConversation === null) return;
      if (isTextFieldFocused()) {
        for (const line of newLines) {
          const text = spokenText(line);
          const isPublicMessage = line.kind === 'message' && visibleConversation === PUBLIC_ROOM;
          if (text) announceToScreenReader(text, isPublicMessage ? isUnseen : undefined);
        }
        newestKnownKey.current = newestKey;
      } else if (
        !hasAnnounced &&
        visibleConversation === PUBLIC_ROOM &&
        newLines.some(({ kind }) => kind === 'message')
      ) {
        announceToScreenReader(tr('scroll_to_newest'));
        hasAnnounced = true;
      }
    },
    { equals: () => false },
  );
}
