import { direction } from '../../i18n/direction';
import { model } from '../../model/model';

/** The room's name in the reader's script, or in the other where it has only that. */
export function roomName(): string {
  const { number, settings } = model.room;
  const arabic = settings.nameAr.trim();
  const latin = settings.nameEn.trim();
  return (direction.isRtl ? arabic || latin : latin || arabic) || `#${number}`;
}
