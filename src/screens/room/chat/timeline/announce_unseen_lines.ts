import { reaction } from 'mobx';
import type { RefObject } from 'react';
import { tr } from '../../../../i18n/translations';
import { PUBLIC_ROOM } from '../../../../model/conversations';
import { conversationOnScreen } from '../../../../session/visible_conversation';
import { announceToScreenReader } from '../../../../ui/screen_reader';
import { isTextFieldFocused } from '../../../../ui/soft_keyboard';
import type { TimelineScroll } from '../../timeline_scroll';
import type { Line } from './line_filter';
import { spokenText } from './line_text';

/**
 * Announces new lines to screen reader users while the newest lines are out of view. Otherwise the
 * timeline announces them. If the user is typing, each new line is read out. If not, the user is
 * told only once that there are new messages, and only in the public chat, since private messages
 * are announced anyway.
 */
export function announceUnseenLines(
  getShownLines: () => readonly Line[],
  timeline: TimelineScroll,
  /** The key of the newest line that has been drawn or announced. */
  newestKnownKey: RefObject<number>,
): () => void {
  let newestKey = getShownLines().at(-1)?.key ?? 0;
  let hasAnnounced = false;
  const isUnseen = () => timeline.showScrollDown && conversationOnScreen() === PUBLIC_ROOM;
  return reaction(
    () => [getShownLines(), timeline.showScrollDown] as const,
    ([lines, isReadingOlder]) => {
      hasAnnounced &&= isReadingOlder;
      // It isn't known whether new lines are out of view until they are drawn, which then changes
      // `showScrollDown`.
      if (!isReadingOlder) return;
      const previousKey = Math.max(newestKey, newestKnownKey.current);
      const newLines = lines.slice(lines.findLastIndex(({ key }) => key <= previousKey) + 1);
      newestKey = lines.at(-1)?.key ?? newestKey;
      // If something covers the chat, a focused text field belongs to that, not to the chat.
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
