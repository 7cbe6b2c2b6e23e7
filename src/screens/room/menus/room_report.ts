import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { rankLabel } from '../../../session/members/ranks';
import { ownLook } from '../../../session/own_member';
import { copyText } from '../../../ui/copy_text';

/**
 * Copies the facts that the service's support team needs for a report about the room. The user sends
 * the report themselves.
 */
export async function copyRoomReport(): Promise<void> {
  const { number, settings } = model.room;
  const name = settings.nameAr.trim() || settings.nameEn.trim() || '-';
  const lines = [
    `Room: ${number}`,
    `Name: ${name}`,
    `By: ${model.ownNickname}`,
    `Rank: ${rankLabel(ownLook())}`,
  ];
  await copyText(lines.join('\n'), tr('report'), tr('report_copied'));
}
