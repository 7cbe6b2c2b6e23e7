import broken from '@material-symbols/svg-400/rounded/hide_image.svg';
import { useEffect, useMemo } from 'react';
import { tr } from '../../i18n/translations';
import { AdaptiveImage } from '../../ui/adaptive_image';
import { Icon } from '../../ui/icon';
import { messagePictureSources } from '../shared/media_sources';
import { showPhoto } from '../shared/show_photo';
import styles from './picture.module.css';

interface PictureProps {
  /** The picture's URL, or its data. */
  readonly picture: string | Blob;
  readonly label?: string;
  readonly fit?: 'cover' | 'contain';
  /** Whether tapping the picture shows it in full. */
  readonly opens?: boolean;
}

/** A picture from a profile. It fills its container, and is loaded when it gets close to the visible area. */
export function Picture({ picture, label, fit, opens }: PictureProps) {
  const objectUrl = useMemo(
    () => (picture instanceof Blob ? URL.createObjectURL(picture) : ''),
    [picture],
  );
  useEffect(() => () => URL.revokeObjectURL(objectUrl), [objectUrl]);
  const sources = picture instanceof Blob ? [objectUrl] : messagePictureSources(picture);
  const image = (
    <AdaptiveImage
      fallback={
        <span className={styles.missing}>
          <Icon size={28} src={broken} />
        </span>
      }
      fit={fit}
      isLazy
      label={label}
      loading={<span className={styles.loading} />}
      sources={sources}
    />
  );
  if (!opens) return image;
  return (
    <button
      aria-label={tr('photo')}
      className={styles.opening}
      onClick={() => showPhoto(sources)}
      type="button"
    >
      {image}
    </button>
  );
}
