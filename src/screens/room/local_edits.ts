import { tr } from '../../i18n/translations';
import { PUBLIC_ROOM } from '../../model/conversations';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import { privateLocalLine } from '../../session/chat/conversations';
import { appendPublicLine } from '../../session/public_lines';
import { showSnackBar } from '../../ui/snack_bars';

// What the user takes away here stays with everybody else.

/** Empties the chat on screen. */
export function clearLocalTimeline(): void {
  const { publicLines, privateLines, conversations, openConversationId } = model.room;
  if (openConversationId === PUBLIC_ROOM) {
    publicLines.clear();
    appendPublicLine({ kind: 'local', body: tr('chat_cleared_here') });
    return;
  }
  privateLines.removeWhere((line) => line.conversationId === openConversationId);
  privateLines.append(privateLocalLine(openConversationId, tr('chat_cleared_here')));
  privateLines.repaint();
  const conversation = conversations.rows.find(({ id }) => id === openConversationId);
  if (conversation) conversation.preview = '';
  conversations.repaint();
}

/** Takes one line away, by its key. */
export function removeLocalMessage(key: number): void {
  const { publicLines, privateLines } = model.room;
  for (const lines of [publicLines, privateLines]) {
    if (lines.removeWhere((line: { readonly key: number }) => line.key === key)) lines.repaint();
  }
}

export async function copyToClipboard(text: string): Promise<void> {
  await platform.phone.copyText(text);
  showSnackBar({
    title: tr('copied'),
    message: tr('message_copied'),
    position: 'bottom',
    durationMs: 900,
  });
}
