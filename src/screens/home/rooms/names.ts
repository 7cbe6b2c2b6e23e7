import { AppDirection } from '../../../i18n/direction';
import type { NetworkRow, RoomRow } from '../../../model/directory';

/** The room's name in the reader's script, or in the other where it has only that. */
export function roomName({ All_namear, All_nameen }: RoomRow): string {
  return inReadersScript(All_namear, All_nameen);
}

export function networkName({ Web_name_ar, Web_name_en }: NetworkRow): string {
  return inReadersScript(Web_name_ar, Web_name_en);
}

function inReadersScript(arabic: string, latin: string): string {
  return AppDirection.isRtl ? arabic || latin : latin || arabic;
}
