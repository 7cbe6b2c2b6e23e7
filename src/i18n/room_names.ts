import type { DirectoryRoom, Network } from '../model/directory';
import { model } from '../model/model';
import { inReadersScript } from './direction';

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
