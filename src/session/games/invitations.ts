import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import type { Outcome } from '../../remote/outcome';
import { objectOf, pickText, textOf } from '../../text/lenient_json';
import { conversations } from '../chat/conversations';
import { type Person, personOf } from '../member_reader';
import { allowAlert, markAsKnown } from '../members/alert_rate_limit';
import { isIgnored } from '../members/ignoring';
import { completePerson, peerOf } from '../members/peers';
import { perOwner } from '../per_owner';
import { RecentKeys } from '../recent_keys';
import { ask, notifyServer } from '../requests';
import type { MessageHandlers } from '../room_session';
import { gameEvents } from './games';

/** Somebody asks the user to a table. */
export interface Invitation {
  readonly inviteId: string;
  readonly gameId: string;
  /** Who invites, as far as the server says it. */
  readonly from: Person;
}

const receivedInvitations = perOwner<RoomState, RecentKeys<string>>(() => new RecentKeys());

/** The invitations to tables that wait for the user's answer, for as long as the stay in the room. */
class Invitations {
  private waiting: readonly Invitation[] = [];

  constructor() {
    makeAutoObservable<Invitations, 'waiting'>(this, { waiting: observableRef });
  }

  /** The one to answer now; the others come after it. */
  get current(): Invitation | null {
    return this.waiting[0] ?? null;
  }

  /** One question for each table, whoever asks, and however often. */
  add(invitation: Invitation): void {
    const { inviteId, gameId, from } = invitation;
    if (
      isIgnored(from.nickname) ||
      receivedInvitations(model.room).isRepeated(`${inviteId}:${gameId}`)
    )
      return;
    if (this.waiting.some((other) => other.gameId === gameId)) return;
    if (allowAlert('invitation', from)) this.waiting = [...this.waiting, invitation];
    else if (from.nickname) conversations.note(peerOf(from), tr('games_invitation_text'), true);
  }

  /** Tells the server that the user comes. */
  accept({ inviteId, gameId, from }: Invitation): void {
    markAsKnown(from);
    if (inviteId) void notifyServer((transport) => transport.inviteAccept(inviteId));
    this.forget(gameId);
  }

  /** The user doesn't come to that table, or there is none any more. */
  forget(gameId: string): void {
    this.waiting = this.waiting.filter((invitation) => invitation.gameId !== gameId);
  }

  clear(): void {
    this.waiting = [];
  }
}

export const invitations = new Invitations();

/** Forgets the invitations that are over. */
export function followInvitations(): void {
  gameEvents.listen(({ type, gameId }) => {
    if (type === 'ended') invitations.forget(gameId);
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
    const from = completePerson(personOf(data.from));
    invitations.add({ inviteId: textOf(invite.inviteId), gameId, from });
  },
};

/** The note tells servers and other clients what kind of table it is. */
export async function inviteToGame(
  gameId: string,
  toNameId: number,
  note: string,
): Promise<Outcome> {
  const created = await ask((transport) =>
    transport.inviteCreate({ roomNo: model.room.number, gameId, note }),
  );
  if (created.status !== 'done') return created;
  const inviteId = pickText(created.reply, 'inviteId', 'id');
  return ask((transport) => transport.inviteSend(inviteId, toNameId));
}
