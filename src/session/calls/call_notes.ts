import { tr } from '../../i18n/translations';
import { showFailure } from '../../ui/snack_bars';
import { conversations } from '../chat/conversations';
import { appendSystemLine } from '../system_lines';
import type { CallPeer } from './current_call';

// What the user is told of a call. Nobody else sees it, in the room's chat neither.

/** How the call goes: `isMissed` when the user has not taken it. */
export function noteCall(peer: CallPeer, text: string, isMissed = false): void {
  appendSystemLine(text);
  noteInConversation(peer, text, isMissed);
}

/** Why there is no call, or not all of it. */
export function noteTrouble(peer: CallPeer, reason: string): void {
  // Wherever in the app the user is.
  showFailure(tr('call'), reason);
  noteInConversation(peer, reason);
}

/** The same where the user can do something about it: the room's chat tells it too. */
export function noteOwnTrouble(peer: CallPeer, reason: string): void {
  appendSystemLine(reason);
  noteTrouble(peer, reason);
}

function noteInConversation({ nameId, nickname }: CallPeer, text: string, isNews = false): void {
  const peer = { peerNameId: nameId, peerNickname: nickname, avatarIcon: '0' };
  conversations.note(peer, text, isNews);
}
