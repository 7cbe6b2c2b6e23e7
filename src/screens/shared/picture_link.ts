import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { confirm } from '../../ui/confirm';
import { rememberScreen } from '../../ui/remember_screen';
import { photoSources } from './images';

/** Sites that are slower show nothing to people on the way past either. */
const LONGEST_MS = 10_000;

/** Asks before a typed address is saved that gives no picture. True when it is to be saved. */
export async function confirmPictureLink(address: string): Promise<boolean> {
  const isStillHere = rememberScreen();
  if (address.trim() === '' || (await hasPicture(address))) return true;
  if (!isStillHere()) return false;
  return confirm({
    title: tr('room_picture_link'),
    text: tr('room_picture_not_found'),
    action: tr('save_anyway'),
  });
}

async function hasPicture(address: string): Promise<boolean> {
  for (const source of photoSources(address)) {
    const picture = new Image();
    const isThere = await new Promise<boolean>((resolve) => {
      picture.onload = () => resolve(true);
      picture.onerror = () => resolve(false);
      platform.clock.after(LONGEST_MS, () => resolve(false));
      picture.src = source;
    });
    if (isThere) return true;
  }
  return false;
}
