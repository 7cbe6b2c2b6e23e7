import { model } from '../../model/model';
import { mapOf, pickText, textOf } from '../../text/lenient';
import { Listeners } from '../listeners';
import { ask, isDone } from '../requests';
import type { MessageHandlers } from '../room_session';

/** Somebody asks the user to a table. */
export interface InvitationEvent {
  readonly inviteId: string;
  readonly gameId: string;
  /** Who invites, "" when the server does not say. */
  readonly from: string;
}

export const invitationEvents = new Listeners<InvitationEvent>();

export const invitationHandlers: MessageHandlers = {
  INVITE_EVENT(data) {
    const invite = mapOf(data.invite);
    const gameId = textOf(invite.gameId);
    const isToGame = textOf(invite.kind).toLowerCase() === 'game' && gameId !== '';
    if (textOf(data.type) !== 'received' || !isToGame) return;
    const from = pickText(mapOf(data.from), 'nickname', 'nameId');
    invitationEvents.tell({ inviteId: textOf(invite.inviteId), gameId, from });
  },
};

/** The note tells servers and other clients what kind of table it is. */
export async function inviteToGame(
  gameId: string,
  toNameId: number,
  note: string,
): Promise<boolean> {
  const created = await ask((transport) =>
    transport.inviteCreate({ roomNo: model.room.number, gameId, note }),
  );
  const inviteId = created.status === 'done' ? pickText(created.reply, 'inviteId', 'id') : '';
  return inviteId !== '' && isDone((transport) => transport.inviteSend(inviteId, toNameId));
}

export const acceptInvitation = (inviteId: string): Promise<boolean> =>
  isDone((transport) => transport.inviteAccept(inviteId));
