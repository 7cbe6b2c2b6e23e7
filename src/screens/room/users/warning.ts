import type { MemberRow } from '../../../model/members';
import { model } from '../../../model/model';
import { KestroV2RoomBridge } from '../../../session/kestro_v2_room_bridge';
import { integerOf } from '../../../text/lenient';
import { normalizeOutboundText } from '../composer';
import { canSendWarningTo } from './permissions';

/** Warns the member; false when the user may not, the text says nothing or it did not get there. */
export async function sendWarningTo(member: MemberRow, text: string): Promise<boolean> {
  if (!canSendWarningTo(member)) return false;
  const message = normalizeOutboundText(text);
  const { RoomNo: roomNo } = model.room;
  return KestroV2RoomBridge.sendUserWarning(message, roomNo, integerOf(member.USnameId));
}
