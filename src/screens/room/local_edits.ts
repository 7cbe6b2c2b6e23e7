import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import { appendPublicLine } from '../../session/public_lines';
import { showSnackBar } from '../../ui/snack_bars';
import { systemLine } from './private_conversations';

// What the user takes away here stays with everybody else.

const CLEARED = 'تم مسح النص';

/** Empties the chat on screen. */
export function clearLocalTimeline(): void {
  const { room } = model;
  const { PrvOpenId: openId } = room;
  if (openId === '') {
    room.publicLines.clear();
    appendPublicLine({ Pup_Name: CLEARED, Pup_Type: 'MsgUser' });
    return;
  }
  room.privateLines.removeWhere((line) => line.Pri_id === openId);
  const thread = room.threads.rows.find((row) => row.PrvID === openId);
  if (thread) thread.PrvDeck = '';
  room.threads.repaint();
  room.openConversation.replaceAll([systemLine(openId, CLEARED)]);
  room.openConversation.repaint();
}

/** Takes one line away, by its key. */
export function removeLocalMessage(key: number): void {
  const { publicLines, privateLines, openConversation } = model.room;
  for (const lines of [publicLines, privateLines, openConversation]) {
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
