import { platform } from '../platform/platform';
import { CustomSnackBar } from './custom_snack_bar';
import { cropImage } from './image_cropper/image_cropper';

export const CustomImagePicker = {
  /** Lets the user pick a picture and cut it to size; null when they don't or when it fails. */
  async openGallery(): Promise<Blob | null> {
    try {
      const picked = await platform.phone.pickImage();
      return picked && (await cropImage(picked));
    } catch (error) {
      CustomSnackBar.customSnackBarError(error instanceof Error ? error.message : String(error));
      return null;
    }
  },
};
