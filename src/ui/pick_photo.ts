import { platform } from '../platform/platform';
import { cropImage } from './image_cropper/image_cropper';
import { showError } from './show_error';

/** Lets the user pick a picture and cut it to size; null when they don't or when it fails. */
export async function pickPhoto(): Promise<Blob | null> {
  try {
    const picked = await platform.phone.pickImage();
    return picked && (await cropImage(picked));
  } catch (error) {
    showError(error instanceof Error ? error.message : String(error));
    return null;
  }
}
