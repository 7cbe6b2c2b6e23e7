import type { PrivateMessage, PublicMessage } from '../../../../model/lines';
import { type Member, rankColor } from '../../../../model/members';
import { model } from '../../../../model/model';
import { sameNick } from '../../../../model/nicknames';

/** How the sender of a message looks now. */
interface SenderLook {
  readonly icon: string;
  /** "" for none. Whether photos are shown is the user's setting. */
  readonly photo: string;
  readonly rank: number;
  readonly nameColor: string;
}

/** The look of a sender: as a member of the room, else as oneself, else as the message left it. */
export function senderLook(
  { sender, avatarIcon, avatarUrl }: PublicMessage | PrivateMessage,
  member: Member | undefined,
): SenderLook {
  if (member) {
    return look(member.avatarIcon, member.avatarUrl, member.rank, member.nameColorType);
  }
  if (sameNick(sender, model.ownNickname)) {
    const icon = avatarIcon || String(model.chosenAvatarIcon);
    const photo = model.ownAvatarUrl.trim() || avatarUrl;
    return look(icon, photo, model.lastOwnRank, model.ownNameColorType);
  }
  return look(avatarIcon, avatarUrl, 0, '0');
}

function look(icon: string, photo: string, rank: number, colorType: string): SenderLook {
  return { icon, photo, rank, nameColor: rankColor(rank, colorType) };
}
