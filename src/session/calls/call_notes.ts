import { tr } from '../../i18n/translations';
import { showFailure } from '../../ui/snack_bars';
import { conversations } from '../chat/conversations';
import type { CallPeer } from './current_call';

// What the user is told of a call stands in the conversation with its peer.

/** How the call goes: `isMissed` when the user has not taken it. */
export function noteCall({ nameId, nickname }: CallPeer, text: string, isMissed = false): void {
  const peer = { peerNameId: nameId, peerNickname: nickname, avatarIcon: '0' };
  conversations.note(peer, text, isMissed);
}

/** Why there is no call, or not all of it. */
export function noteTrouble(peer: CallPeer, reason: string): void {
  // Wherever in the app the user is.
  showFailure(tr('call'), reason);
  noteCall(peer, reason);
}
