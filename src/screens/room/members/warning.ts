import type { Member } from '../../../model/members';
import { model } from '../../../model/model';
import { canSendWarningTo } from '../../../session/members/rights';
import { warnMember } from '../../../session/members/warnings';
import { normalizeOutboundText } from '../composer';

/** Warns the member; false when the user may not, the text says nothing or it did not get there. */
export async function sendWarningTo(member: Member, text: string): Promise<boolean> {
  if (!canSendWarningTo(member)) return false;
  const message = normalizeOutboundText(text);
  return warnMember(message, model.room.number, member.nameId);
}
