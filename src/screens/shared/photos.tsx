import { platform } from '../../platform/platform';
import { AppEndpoints } from '../../remote/app_endpoints';
import { AdaptiveImage, type PictureBox } from '../../ui/adaptive_image';
import { CustomRoomsAssets } from '../../ui/asset_images';
import { CustomLoading } from '../../ui/custom_loading';
import styles from './photos.module.css';

interface PhotoProps {
  /** The address or path as the service stores it. */
  readonly path: string;
  /** What the photo shows; nothing where its name stands beside it. */
  readonly label?: string;
}

/** A member's photo; fills its box. */
export function CustomNetworkImage({ path, label }: PhotoProps) {
  return (
    <AdaptiveImage
      fallback={
        <AdaptiveImage
          fallback={null}
          fit="contain"
          label={label}
          sources={['/assets/images/icons/user_acc.png']}
        />
      }
      label={label}
      loading={<CustomLoading />}
      sources={photoSources(path)}
    />
  );
}

interface RoomsImageProps extends PhotoProps, Omit<PictureBox, 'fit'> {
  /** "150" for a featured room. */
  readonly roomSize: string;
}

/** A room's picture on its card. */
export function CustomRoomsImage({ path, label, roomSize, width, height }: RoomsImageProps) {
  const standard = roomSize === '150' ? 'room2' : 'room1';
  return (
    <span className={styles.room} style={{ width, height }}>
      <AdaptiveImage
        fallback={<CustomRoomsAssets path={`assets/drawable/${standard}.png`} />}
        label={label}
        loading={<CustomLoading />}
        sources={photoSources(path)}
      />
    </span>
  );
}

export function photoSources(path: string): readonly string[] {
  return AppEndpoints.resolveMediaCandidates(path).map((address) =>
    address.startsWith('data:') ? address : platform.network.pictureSource(address),
  );
}
