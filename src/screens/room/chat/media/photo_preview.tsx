/*
 * Shows a photo as a button that loads lazily and falls back to an icon of a broken picture.
 */
import broken from '@material-symbols/svg-400/rounded/broken_image.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../../i18n/translations';
import type { Media } from '../../../../model/lines';
import { AdaptiveImage } from '../../../../ui/adaptive_image';
import { Icon } from '../../../../ui/icon';
import { messagePictureSources } from '../../../shared/media_sources';
import { showPhoto } from '../../../shared/show_photo';
import styles from './photo_preview.module.css';

/** A photo in the chat. Tapping the photo enlarges it. */
export const PhotoPreview = observer(({ photo }: { readonly photo: Media }) => {
  // The preview and the enlarged view get the same list of sources, derived from the photo's
  // address, so a change here affects both.
  const sources = messagePictureSources(photo.url);
  return (
    <button
      aria-label={tr('photo')}
      className={styles.photo}
      onClick={() => showPhoto(sources)}
      type="button"
    >
      <AdaptiveImage
        fallback={
          <span className={styles.missing}>
            <Icon size={28} src={broken} />
          </span>
        }
        isLazy
        sources={sources}
      />
    </button>
  );
});
