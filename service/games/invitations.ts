import { randomUUID } from 'node:crypto';
import { Refusal } from '../protocol/refusal';
import { RecentMap } from '../shared/recent_map';

const MAX_REMEMBERED = 5000;

interface Invitation {
  inviteId: string;
  kind: 'game';
  gameId: string;
  note: string;
  /** The name id of the member who sent the invitation. */
  from: number;
}

/** The latest invitations to tables. Newer ones replace the oldest. */
export class Invitations {
  private readonly invitations = new RecentMap<string, Invitation>(MAX_REMEMBERED);

  create(from: number, gameId: string, note: string): Invitation {
    const invitation = { inviteId: randomUUID(), kind: 'game' as const, gameId, note, from };
    this.invitations.set(invitation.inviteId, invitation);
    return invitation;
  }

  find(inviteId: string): Invitation {
    const invitation = this.invitations.get(inviteId);
    if (!invitation) throw new Refusal('INVITATION_NOT_FOUND');
    return invitation;
  }
}
