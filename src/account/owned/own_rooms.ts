import { DirectoryController } from '../../directory/directory_controller';
import { inUserScript } from '../../i18n/direction';
import { directoryNameOf } from '../../i18n/room_names';
import { tr } from '../../i18n/translations';
import type { DirectoryRoom } from '../../model/directory';
import { model } from '../../model/model';
import { firstOf, type JsonObject, pickText, textOf } from '../../text/lenient_json';
import { parseServerDate } from '../../text/server_date';
import { fetchRows } from './owned_list';

/** One of the account's rooms, or a favorite that is shown if the account's rooms can't be loaded. */
export interface OwnRoom {
  /** The room's id in the control panel. */
  readonly id: string;
  readonly isOwned: boolean;
  readonly number: string;
  readonly title: string;
  readonly nameAr: string;
  readonly nameEn: string;
  readonly createdAt: Date | null;
  /** When the room expires; null if it doesn't expire. */
  readonly end: Date | null;
}

export const fetchOwnRooms = () => fetchRows('/rooms');

/** Returns the room's entry in the directory, if it has one. */
export function directoryEntryOf({ number }: OwnRoom): DirectoryRoom | undefined {
  return model.directory.roomByNumber(number);
}

export function roomTitle(room: OwnRoom): string {
  const { title, number, nameAr, nameEn } = room;
  const name = title || inUserScript(nameAr, nameEn) || directoryNameOf(number);
  return name || tr('rooms_number', { number });
}

export function readOwnRoom(row: JsonObject): OwnRoom[] {
  const [id, number] = [textOf(row.id), textOf(row.number ?? row.roomNumber)];
  if (!id || !number) return [];
  return [
    {
      id,
      isOwned: true,
      number,
      title: pickText(row, 'title'),
      nameAr: pickText(row, 'name_ar'),
      nameEn: pickText(row, 'name_en'),
      createdAt: parseServerDate(textOf(firstOf(row, 'date_begin', 'created_at'))),
      end: parseServerDate(textOf(row.date_end), { endOfDay: true }),
    },
  ];
}

/**
 * Returns the user's favorites that are in the directory. Lists show the newest room first, so the dates
 * are chosen to keep the order of the favorites.
 */
export function favoriteRooms(): readonly OwnRoom[] {
  return [...DirectoryController.current.favorites].flatMap((number, index) => {
    const room = model.directory.roomByNumber(number);
    if (!room) return [];
    const { nameAr, nameEn } = room;
    const id = `catalog_${number}`;
    const createdAt = new Date(-index);
    return { id, isOwned: false, number, title: '', nameAr, nameEn, createdAt, end: null };
  });
}
