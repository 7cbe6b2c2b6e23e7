import { tr } from '../../i18n/translations';
import type { Peer } from '../../model/conversations';
import { nameWithRole } from '../members/name_with_role';
import { keyOfPeer, personOfPeer } from '../members/peers';
import { type NotificationContent, notifications } from '../notifications';

// What the device tells of private conversations while they are marked as unread.

/** Messages, and calls that the user has missed. */
type NotificationKind = 'dm' | 'call';

/** Each person has a notification of their own, unless it is shared: then it names the last one, and counts the others. */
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

/** The user has seen it, or it is gone. */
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
