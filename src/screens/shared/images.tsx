import { isDrawableData } from '../../platform/pictures/data_picture';
import { platform } from '../../platform/platform';
import { pictureUrls } from '../../remote/endpoints';
import { AdaptiveImage, type PictureBox } from '../../ui/adaptive_image';
import { RoomAssetImage } from '../../ui/asset_images';
import { Loading } from '../../ui/loading';
import styles from './images.module.css';

interface RoomImageProps extends Omit<PictureBox, 'fit'> {
  /** The address or path as the service stores it. */
  readonly path: string;
  readonly isFeatured: boolean;
}

/** A room's picture, beside its name. */
export function RoomImage({ path, isFeatured, width, height }: RoomImageProps) {
  const fallbackName = isFeatured ? 'room2' : 'room1';
  return (
    <span className={styles.room} style={{ width, height }}>
      <AdaptiveImage
        fallback={<RoomAssetImage path={`assets/drawable/${fallbackName}.png`} />}
        loading={<Loading />}
        sources={photoSources(path)}
      />
    </span>
  );
}

/** Where an `img` element finds a stored picture; nowhere if it would take a phone's memory. */
export function photoSources(path: string): readonly string[] {
  return pictureUrls(path).flatMap((address) => {
    if (!address.startsWith('data:')) return platform.network.pictureSource(address);
    return isDrawableData(address) ? address : [];
  });
}
