import { tr } from '../../i18n/translations';
import { type Conversation, PUBLIC_ROOM } from '../../model/conversations';
import type { PrivateLine, PrivateMessage, PublicMessage } from '../../model/lines';
import { model } from '../../model/model';
import { conversations } from '../../session/chat/conversations';
import { isUnsent } from '../../session/chat/delivery';
import { privateLocalLine, removePrivateLines } from '../../session/chat/private_lines';
import { appendPublicLine } from '../../session/public_lines';
import { confirm } from '../../ui/confirm';
import { copyText } from '../../ui/copy_text';
import { showNotice } from '../../ui/snack_bars';

// What the user takes away here stays with everybody else.

/** Empties the chat on screen if the user means it, except for what is still to be sent. */
export async function clearLocalTimeline(): Promise<void> {
  const { room } = model;
  const { publicLines, privateLines, openConversationId, openConversation } = room;
  const question = {
    title: tr('clear_text'),
    text: tr('clear_text_question'),
    action: tr('clear'),
  };
  if (!(await confirm(question))) return;
  if (model.room !== room || room.openConversationId !== openConversationId) return;
  if (openConversationId === PUBLIC_ROOM) {
    publicLines.clear();
    appendPublicLine({ kind: 'local', body: tr('chat_cleared_here') });
    return;
  }
  const isOpen = (line: PrivateLine) => line.conversationId === openConversationId;
  removePrivateLines((line) => isOpen(line) && !isUnsent(line));
  const cleared = privateLocalLine(openConversationId, tr('chat_cleared_here'));
  const unsent = privateLines.rows.find(isOpen);
  if (unsent) privateLines.insertBefore(unsent, cleared);
  else privateLines.append(cleared);
  if (openConversation) model.room.conversations.change(openConversation, { preview: '' });
}

/** Takes one message away. */
export async function removeLocalMessage(
  { key }: PrivateMessage | PublicMessage,
  title: string,
): Promise<void> {
  const { publicLines, privateLines } = model.room;
  const isWanted = (line: { readonly key: number }) => line.key === key;
  if (!(await mayLose(privateLines.rows.filter(isWanted), title, tr('delete')))) return;
  if (!publicLines.removeWhere(isWanted)) removePrivateLines(isWanted);
}

export async function closeConversation(conversation: Conversation): Promise<void> {
  const { rows } = model.room.privateLines;
  const lines = rows.filter(({ conversationId }) => conversationId === conversation.id);
  if (await mayLose(lines, tr('close_private_session'), tr('close')))
    conversations.close(conversation);
}

/** Asks before something of these lines is taken away that the user has sent, but that is still here. */
async function mayLose(
  lines: readonly PrivateLine[],
  title: string,
  action: string,
): Promise<boolean> {
  if (!lines.some(isUnsent)) return true;
  return confirm({ title, text: tr('confirm_exit_unsent'), action });
}

export async function copyToClipboard(text: string): Promise<void> {
  if (!(await copyText(text))) return;
  showNotice(tr('copied'), tr('message_copied'));
}
