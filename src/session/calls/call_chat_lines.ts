import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { showFailure } from '../../ui/snack_bars';
import { conversationNotification } from '../chat/conversation_notifications';
import { conversations } from '../chat/conversations';
import { isStranger } from '../members/alert_rate_limit';
import { peerOf } from '../members/peers';
import { notifications, SILENT } from '../notifications';
import type { CallPeer } from './current_call';

// Calls report their progress and problems as lines in the private conversation with the other person.

/** Adds a line about the call's progress, without marking the conversation as unread. */
export function addCallLine(peer: CallPeer, text: string): void {
  conversations.appendLocalLine(peerOf(peer), text, false);
}

/** Adds a line for a missed call, and shows a silent notification until the conversation is read. */
export function addMissedCallLine(peer: CallPeer, isVideo: boolean): void {
  const person = peerOf(peer);
  const message = missedCallText(isVideo);
  conversations.appendLocalLine(person, message, true);
  // Notifications from a room must not appear after the user has left it.
  if (!model.room.isStaying || conversations.isBeingRead(person)) return;
  const data = { type: 'dm', peer: peer.nickname, fromNameId: peer.nameId };
  const notification = {
    ...conversationNotification('call', person, isStranger(peer)),
    body: message,
    data,
  };
  void notifications.show(notification, SILENT);
}

export function missedCallText(isVideo: boolean): string {
  return tr(isVideo ? 'call_video_missed' : 'call_voice_missed');
}

/** Opens the private conversation, so that nothing the user types during the call goes to the whole room. */
export function showConversation(peer: CallPeer): void {
  conversations.open(peerOf(peer));
}

/** Tells the user why a call has failed, or has no microphone or camera. */
export function reportCallProblem(peer: CallPeer, reason: string): void {
  // Visible on every screen of the app.
  showFailure(tr('call'), reason, conversations.isBeingRead(peerOf(peer)));
  addCallLine(peer, reason);
}
