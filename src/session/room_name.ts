import { inUserScript } from '../i18n/direction';
import { tr } from '../i18n/translations';
import { model } from '../model/model';

/** The name of the current room, or its number if it has no name. */
export function currentRoomName(): string {
  const { number, settings } = model.room;
  const { nameAr, nameEn } = settings;
  return inUserScript(nameAr.trim(), nameEn.trim()) || tr('rooms_number', { number });
}
