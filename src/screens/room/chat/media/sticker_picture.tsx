import film from '@material-symbols/svg-400/rounded/movie.svg';
import { AdaptiveImage } from '../../../../ui/adaptive_image';
import { Icon } from '../../../../ui/icon';
import { messagePictureSources } from '../../../shared/media_sources';
import styles from './sticker_picture.module.css';

/** A still image of the sticker, shown until the sticker is played. */
export function StickerPicture({ url }: { readonly url: string }) {
  return (
    <AdaptiveImage
      fallback={
        <span className={styles.missing}>
          <Icon size={28} src={film} />
        </span>
      }
      isLazy
      sources={messagePictureSources(url)}
    />
  );
}
