import { tr } from '../../i18n/translations';
import type { Peer } from '../../model/conversations';
import { nameWithRole } from '../members/name_with_role';
import { keyOfPeer, personOfPeer } from '../members/peers';
import { type NotificationContent, notifications } from '../notifications';

// Notifications about unread private conversations.

/** "dm" stands for a private message, "call" for a missed call. */
type NotificationKind = 'dm' | 'call';

/**
 * Returns the part of a notification that depends on the person. A shared notification is for several
 * people: its title names the last one and counts the others.
 */
export function conversationNotification(
  kind: NotificationKind,
  peer: Peer,
  isShared: boolean,
): Pick<NotificationContent, 'tag' | 'about' | 'title'> {
  const peerKey = keyOfPeer(peer);
  const name = nameWithRole(personOfPeer(peer));
  const title = (people: number) =>
    people > 1 ? tr('name_and_others', { name, count: people - 1 }) : name;
  return { tag: isShared ? kind : `${kind}-${peerKey}`, about: peerKey, title };
}

/** Removes the peer's notifications after the user has seen their content, or it was deleted. */
export function clearConversationNotifications(
  peer: Peer,
  kinds: readonly NotificationKind[] = ['dm', 'call'],
): void {
  const peerKey = keyOfPeer(peer);
  for (const kind of kinds) {
    void notifications.cancel(`${kind}-${peerKey}`);
    void notifications.cancel(kind, [peerKey]);
  }
}
