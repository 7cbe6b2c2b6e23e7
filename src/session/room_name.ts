import { inReadersScript } from '../i18n/direction';
import { tr } from '../i18n/translations';
import { model } from '../model/model';

/** What the room that the user is in is called. */
export function currentRoomName(): string {
  const { number, settings } = model.room;
  const { nameAr, nameEn } = settings;
  return inReadersScript(nameAr.trim(), nameEn.trim()) || tr('rooms_number', { number });
}
