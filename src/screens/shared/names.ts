import { direction } from '../../i18n/direction';
import type { DirectoryRoom, Network } from '../../model/directory';

/** The room's name in the reader's script, or in the other where it has only that. */
export function roomName({ nameAr, nameEn }: DirectoryRoom): string {
  return inReadersScript(nameAr, nameEn);
}

export function networkName({ nameAr, nameEn }: Network): string {
  return inReadersScript(nameAr, nameEn);
}

function inReadersScript(arabic: string, latin: string): string {
  return direction.isRtl ? arabic || latin : latin || arabic;
}
