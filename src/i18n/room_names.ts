import type { DirectoryRoom, Network } from '../model/directory';
import { model } from '../model/model';
import { inUserScript } from './direction';

export function roomName({ nameAr, nameEn }: DirectoryRoom): string {
  return inUserScript(nameAr, nameEn);
}

/** The name of the room in the directory, "" if it isn't listed. */
export function directoryNameOf(number: string): string {
  const room = model.directory.roomByNumber(number);
  return room ? roomName(room) : '';
}

export function networkName({ nameAr, nameEn }: Network): string {
  return inUserScript(nameAr, nameEn);
}
