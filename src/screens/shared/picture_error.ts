import { tr } from '../../i18n/translations';
import { PictureTooLarge } from '../../platform/phone';

/** Why a picture that the user has picked can't go anywhere, after `fitImage` has failed. */
export function pictureErrorText(error: unknown): string {
  console.debug('[Picture]', error);
  return tr(error instanceof PictureTooLarge ? 'picture_too_large' : 'picture_unreadable');
}
