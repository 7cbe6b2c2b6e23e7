import { tr } from '../../i18n/translations';
import { PictureTooLarge } from '../../platform/phone';

/** The error text for a picked picture that `prepareImage` has rejected. */
export function pictureErrorText(error: unknown): string {
  console.debug('[Picture]', error);
  return tr(error instanceof PictureTooLarge ? 'picture_too_large' : 'picture_unreadable');
}
