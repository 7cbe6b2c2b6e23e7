import { inReadersScript } from '../i18n/direction';
import { model } from '../model/model';

/** What the room that the user is in is called. */
export function roomName(): string {
  const { number, settings } = model.room;
  return inReadersScript(settings.nameAr.trim(), settings.nameEn.trim()) || `#${number}`;
}
