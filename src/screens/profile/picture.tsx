import broken from '@material-symbols/svg-400/rounded/hide_image.svg';
import { AdaptiveImage } from '../../ui/adaptive_image';
import { Icon } from '../../ui/icon';
import { pictureSources } from '../shared/media_sources';
import styles from './picture.module.css';

interface PictureProps {
  readonly address: string;
  readonly label?: string;
  readonly fit?: 'cover' | 'contain';
}

/** A picture that somebody has put into a profile. It fills its box, and is fetched when it comes near. */
export function Picture({ address, label, fit }: PictureProps) {
  return (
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
      sources={pictureSources(address)}
    />
  );
}
