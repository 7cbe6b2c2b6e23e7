import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { showFailure } from '../../ui/snack_bars';
import { conversationNotification } from '../chat/conversation_notifications';
import { conversations } from '../chat/conversations';
import { isStranger } from '../members/alert_rate_limit';
import { peerOf } from '../members/peers';
import { notifications, SILENTLY } from '../notifications';
import { conversationAtNewest } from '../visible_conversation';
import type { CallPeer } from './current_call';

// What the user is told of a call stands in the conversation with its peer.

/** Whether the user has that conversation before them. */
export function isInSight(peer: CallPeer): boolean {
  return conversations.isWith(peerOf(peer), conversationAtNewest());
}

/** How the call goes. */
export function addCallLine(peer: CallPeer, text: string): void {
  conversations.note(peerOf(peer), text, false);
}

/** The user has not picked up: a silent notification says so for as long as the conversation is unread. */
export function noteMissed(peer: CallPeer, isVideo: boolean): void {
  const person = peerOf(peer);
  const message = missedText(isVideo);
  conversations.note(person, message, true);
  // Of a room that the user leaves nothing stays outside the app.
  if (!model.room.isStaying || isInSight(peer)) return;
  const data = { type: 'dm', peer: peer.nickname, fromNameId: peer.nameId };
  const notification = {
    ...conversationNotification('call', person, isStranger(peer)),
    body: message,
    data,
  };
  void notifications.show(notification, SILENTLY);
}

export function missedText(isVideo: boolean): string {
  return tr(isVideo ? 'call_video_missed' : 'call_voice_missed');
}

/** Whoever talks with somebody writes to them, too, and not to the whole room. */
export function showConversation(peer: CallPeer): void {
  conversations.open(peerOf(peer));
}

/** Why there is no call, or not all of it. */
export function noteTrouble(peer: CallPeer, reason: string): void {
  // Wherever in the app the user is.
  showFailure(tr('call'), reason, isInSight(peer));
  addCallLine(peer, reason);
}
