import { tr } from '../../i18n/translations';
import type { Member } from '../../model/members';
import type { Envelope } from '../../remote/envelope';
import { localRefusal, type Outcome } from '../../remote/outcome';
import type { RefusalMessages } from '../../remote/refusal';
import type { Transport } from '../../remote/transport';
import type { Person } from '../member_reader';
import { sendRequest } from '../requests';
import { reachableSession } from '../room_session';
import { memberOf, peerOf, reachableIdOf, waitForPeer } from './peers';

/**
 * Sends a request about a member whom the user has chosen, using the member's current id. If the member
 * has left the room in the meantime, nothing is sent.
 */
export async function requestAboutMember(
  person: Person,
  request: (transport: Transport, member: Member) => Promise<Envelope>,
  messages?: RefusalMessages,
): Promise<Outcome> {
  const session = reachableSession();
  if (!session?.joinedRoomNumber) return { status: 'notConnected' };
  const peer = peerOf(person);
  await waitForPeer(peer, session);
  const member = memberOf(peer);
  if (!session.isCurrent) return { status: 'notConnected' };
  if (!member || reachableIdOf(peer) === 0) return localRefusal(tr('user_list_changed_retry'));
  return sendRequest((transport) => request(transport, member), messages);
}
