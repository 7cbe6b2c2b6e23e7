import { tr } from '../../i18n/translations';
import { showFailure } from '../../ui/snack_bars';
import { conversations } from '../chat/conversations';
import { peerOf } from '../members/peers';
import type { CallPeer } from './current_call';

// What the user is told of a call stands in the conversation with its peer.

/** How the call goes: `isMissed` when the user has not taken it. */
export function noteCall(peer: CallPeer, text: string, isMissed = false): void {
  conversations.note(peerOf(peer), text, isMissed);
}

/** Whoever talks with somebody writes to them, too, and not to the whole room. */
export function showConversation(peer: CallPeer): void {
  conversations.open(peerOf(peer));
}

/** Why there is no call, or not all of it. */
export function noteTrouble(peer: CallPeer, reason: string): void {
  // Wherever in the app the user is.
  showFailure(tr('call'), reason);
  noteCall(peer, reason);
}
