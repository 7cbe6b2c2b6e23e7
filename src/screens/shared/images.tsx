import { isDisplayableDataUrl } from '../../platform/pictures/data_url';
import { platform } from '../../platform/platform';
import { pictureUrls } from '../../remote/endpoints';
import { AdaptiveImage, type ImageBox } from '../../ui/adaptive_image';
import { RoomAssetImage } from '../../ui/asset_images';
import { Loading } from '../../ui/loading';
import styles from './images.module.css';

interface RoomImageProps extends Omit<ImageBox, 'fit'> {
  /** The picture's URL or path, as stored on the server. */
  readonly path: string;
  readonly isFeatured: boolean;
}

/** A room's picture, shown beside the room's name. */
export function RoomImage({ path, isFeatured, width, height }: RoomImageProps) {
  const fallbackName = isFeatured ? 'room2' : 'room1';
  return (
    <span className={styles.room} style={{ width, height }}>
      <AdaptiveImage
        fallback={<RoomAssetImage path={`assets/drawable/${fallbackName}.png`} />}
        loading={<Loading />}
        sources={uploadedPictureSources(path)}
      />
    </span>
  );
}

/**
 * The URLs from which an `img` element can try to load a stored picture, the most likely one first.
 * Leaves out `data:` URLs of pictures that would use up a phone's memory or whose size can't be
 * read.
 */
export function uploadedPictureSources(path: string): readonly string[] {
  return pictureUrls(path).flatMap((address) => {
    if (!address.startsWith('data:')) return platform.network.pictureSource(address);
    return isDisplayableDataUrl(address) ? address : [];
  });
}
