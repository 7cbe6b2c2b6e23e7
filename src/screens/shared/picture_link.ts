import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { confirm } from '../../ui/confirm';
import { rememberScreen } from '../../ui/remember_screen';
import { uploadedPictureSources } from './images';

/**
 * A picture that takes longer to load counts as missing: people who look at the room only briefly
 * would never see it.
 */
const LOAD_TIMEOUT_MS = 10_000;

/** Asks for confirmation if no picture can be loaded from the typed URL. Resolves with whether to save the URL. */
export async function confirmPictureLink(address: string): Promise<boolean> {
  const isStillHere = rememberScreen();
  if (address.trim() === '' || (await loadsPicture(address))) return true;
  if (!isStillHere()) return false;
  return confirm({
    title: tr('room_picture_link'),
    text: tr('room_picture_not_found'),
    action: tr('save_anyway'),
  });
}

async function loadsPicture(address: string): Promise<boolean> {
  for (const source of uploadedPictureSources(address)) {
    const picture = new Image();
    const isLoaded = await new Promise<boolean>((resolve) => {
      picture.onload = () => resolve(true);
      picture.onerror = () => resolve(false);
      platform.clock.after(LOAD_TIMEOUT_MS, () => resolve(false));
      picture.src = source;
    });
    if (isLoaded) return true;
  }
  return false;
}
