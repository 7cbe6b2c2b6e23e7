import { direction } from '../../i18n/direction';
import type { DirectoryRoom, Network } from '../../model/directory';
import { model } from '../../model/model';

export function roomName({ nameAr, nameEn }: DirectoryRoom): string {
  return inReadersScript(nameAr, nameEn);
}

/** What the directory calls the room of that number, "" where it has none. */
export function listedName(number: string): string {
  const room = model.directory.roomByNumber(number);
  return room ? roomName(room) : '';
}

export function networkName({ nameAr, nameEn }: Network): string {
  return inReadersScript(nameAr, nameEn);
}

/** The one in the reader's script, or the other where there is only that. */
export function inReadersScript(arabic: string, latin: string): string {
  return direction.isRtl ? arabic || latin : latin || arabic;
}
