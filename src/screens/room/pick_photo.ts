import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { pendingTasks } from '../../ui/pending_tasks';
import { showFailure } from '../../ui/snack_bars';
import { pictureErrorText } from '../shared/picture_error';
import { cropImage, type MakePicture } from './image_cropper/image_cropper';

/** Small, because the chat shows photos at a small size, and many people load them on bad networks. */
const CHAT_PHOTO_SIZE = { side: 960, quality: 0.6 };

/** Lets the user pick and crop a picture to send. Resolves with null if they cancel or it fails. */
export async function pickPhoto(): Promise<MakePicture | null> {
  try {
    const picked = await platform.phone.pickImage();
    if (!picked) return null;
    const photo = platform.phone.prepareImage(picked, CHAT_PHOTO_SIZE);
    await pendingTasks.run(picked, () => photo);
    return await cropImage(await photo, tr('quick_send_photo'));
  } catch (error) {
    showFailure(tr('error'), pictureErrorText(error));
    return null;
  }
}
