import { tr } from '../../i18n/translations';
import type { Member } from '../../model/members';
import { model } from '../../model/model';
import type { Envelope } from '../../remote/envelope';
import { type Outcome, refusedFor } from '../../remote/outcome';
import type { Transport } from '../../remote/transport';
import { ask } from '../requests';

/**
 * Asks the server for something about a member who may have left since the user chose them; then
 * nothing is sent.
 */
export async function askAbout(
  nameId: number,
  request: (transport: Transport, member: Member) => Promise<Envelope>,
): Promise<Outcome> {
  const member = model.room.members.find(nameId);
  if (!member) return refusedFor(tr('user_list_changed_retry'));
  return ask((transport) => request(transport, member));
}
