import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import type { Outcome } from '../../remote/outcome';
import { objectOf, pickText, textOf } from '../../text/lenient_json';
import { conversations } from '../chat/conversations';
import { type Person, readPerson } from '../member_reader';
import { allowAlert, markAsKnown } from '../members/alert_rate_limit';
import { isIgnored } from '../members/ignoring';
import { completePerson, peerOf } from '../members/peers';
import { perOwner } from '../per_owner';
import { RecentKeys } from '../recent_keys';
import { notifyServer, sendRequest } from '../requests';
import type { MessageHandlers } from '../room_session';
import { gameEvents } from './games';

/** An invitation for the user to join a game table. */
export interface Invitation {
  readonly inviteId: string;
  readonly gameId: string;
  /** The sender, as far as their name and id are known. */
  readonly from: Person;
}

const receivedInvitations = perOwner<RoomState, RecentKeys<string>>(() => new RecentKeys());

/** The invitations that the user hasn't answered yet. They are dropped when the stay ends. */
class Invitations {
  private waiting: readonly Invitation[] = [];

  constructor() {
    makeAutoObservable<Invitations, 'waiting'>(this, { waiting: observableRef });
  }

  /** The invitation to show now. The others follow once the user has answered it. */
  get current(): Invitation | null {
    return this.waiting[0] ?? null;
  }

  /** Adds an invitation, unless the user already has one to the same table from anybody. */
  add(invitation: Invitation): void {
    const { inviteId, gameId, from } = invitation;
    if (
      isIgnored(from.nickname) ||
      receivedInvitations(model.room).isRepeated(`${inviteId}:${gameId}`)
    )
      return;
    if (this.waiting.some((other) => other.gameId === gameId)) return;
    if (allowAlert('invitation', from)) this.waiting = [...this.waiting, invitation];
    else if (from.nickname)
      conversations.appendLocalLine(peerOf(from), tr('games_invitation_text'), true);
  }

  /** Tells the server that the user accepts. */
  accept({ inviteId, gameId, from }: Invitation): void {
    markAsKnown(from);
    if (inviteId) void notifyServer((transport) => transport.inviteAccept(inviteId));
    this.remove(gameId);
  }

  /** Removes the invitation to a table that the user has answered, or that was closed. */
  remove(gameId: string): void {
    this.waiting = this.waiting.filter((invitation) => invitation.gameId !== gameId);
  }

  clear(): void {
    this.waiting = [];
  }
}

export const invitations = new Invitations();

/** Removes invitations when their table is closed or the stay ends. */
export function followInvitations(): void {
  gameEvents.listen(({ type, gameId }) => {
    if (type === 'ended') invitations.remove(gameId);
  });

  reaction(
    () => (model.room.isStaying ? model.room : null),
    () => invitations.clear(),
  );
}

export const invitationHandlers: MessageHandlers = {
  INVITE_EVENT(data) {
    const invite = objectOf(data.invite);
    const gameId = textOf(invite.gameId);
    const isToGame = textOf(invite.kind).toLowerCase() === 'game' && gameId !== '';
    if (textOf(data.type) !== 'received' || !isToGame) return;
    const from = completePerson(readPerson(data.from));
    invitations.add({ inviteId: textOf(invite.inviteId), gameId, from });
  },
};

/** Invites a member to a game. `note` tells servers and other clients which kind of game it is. */
export async function inviteToGame(
  gameId: string,
  toNameId: number,
  note: string,
): Promise<Outcome> {
  const created = await sendRequest((transport) =>
    transport.inviteCreate({ roomNo: model.room.number, gameId, note }),
  );
  if (created.status !== 'done') return created;
  const inviteId = pickText(created.reply, 'inviteId', 'id');
  return sendRequest((transport) => transport.inviteSend(inviteId, toNameId));
}
