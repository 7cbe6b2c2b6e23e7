import { tr } from '../../i18n/translations';
import { type Conversation, PUBLIC_ROOM } from '../../model/conversations';
import type { PrivateLine, PrivateMessage, PublicMessage } from '../../model/lines';
import { model } from '../../model/model';
import { conversations, showsUnread } from '../../session/chat/conversations';
import { isUnsent } from '../../session/chat/delivery';
import { privateLocalLine, removePrivateLines } from '../../session/chat/private_lines';
import { appendPublicLine } from '../../session/public_lines';
import { confirm } from '../../ui/confirm';
import { copyText } from '../../ui/copy_text';

// These functions change the chat only on this device. Everybody else keeps the lines.

/** Clears the chat on screen if the user confirms it. Keeps messages that have not been sent yet. */
export async function clearLocalTimeline(): Promise<void> {
  const { publicLines, privateLines, openConversationId, openConversation } = model.room;
  const isInOpenConversation = (line: PrivateLine) => line.conversationId === openConversationId;
  const hasMessages =
    !openConversation || privateLines.rows.filter(isInOpenConversation).some(isMessage);
  const warning = hasMessages && tr('clear_text_question');
  if (!(await confirmLoss([warning], tr('clear_text'), tr('clear')))) return;
  if (model.room.openConversationId !== openConversationId) return;
  if (openConversationId === PUBLIC_ROOM) {
    publicLines.clear();
    appendPublicLine({ kind: 'local', body: tr('chat_cleared_here') });
    return;
  }
  removePrivateLines((line) => isInOpenConversation(line) && !isUnsent(line));
  const cleared = privateLocalLine(openConversationId, tr('chat_cleared_here'));
  const unsent = privateLines.rows.find(isInOpenConversation);
  if (unsent) privateLines.insertBefore(unsent, cleared);
  else privateLines.append(cleared);
}

/** Deletes one message on this device. */
export async function removeLocalMessage(
  { key }: PrivateMessage | PublicMessage,
  title: string,
): Promise<void> {
  const { publicLines, privateLines } = model.room;
  const isSelected = (line: { readonly key: number }) => line.key === key;
  const warning = unsentWarning(privateLines.rows.filter(isSelected));
  if (!(await confirmLoss([warning], title, tr('delete')))) return;
  if (!publicLines.removeWhere(isSelected)) removePrivateLines(isSelected);
}

export async function closeConversation(conversation: Conversation): Promise<void> {
  const { rows } = model.room.privateLines;
  const lines = rows.filter(({ conversationId }) => conversationId === conversation.id);
  const unreadWarning = showsUnread(conversation) && tr('clear_text_question');
  if (
    await confirmLoss(
      [unreadWarning, unsentWarning(lines)],
      tr('close_private_session'),
      tr('close'),
    )
  )
    conversations.deleteConversation(conversation);
}

const isMessage = ({ kind }: PrivateLine) => kind === 'message';

/** The warning if some of the lines are still waiting to be sent, otherwise false. */
const unsentWarning = (lines: readonly PrivateLine[]) =>
  lines.some(isUnsent) && tr('confirm_exit_unsent');

/**
 * Warns the user about what would be lost, and resolves with whether they want to continue. Doesn't
 * ask if there is nothing to warn about.
 */
async function confirmLoss(
  warnings: readonly (string | false)[],
  title: string,
  action: string,
): Promise<boolean> {
  const { room } = model;
  const text = warnings.filter(Boolean).join(' ');
  return !text || ((await confirm({ title, text, action, tone: 'danger' })) && model.room === room);
}

export const copyFromChat = (text: string): Promise<void> =>
  copyText(text, tr('copied'), tr('message_copied'));
