import noImage from '@material-symbols/svg-400/rounded/hide_image.svg';
import room from '@material-symbols/svg-400/rounded/meeting_room.svg';
import { AdaptiveImage } from './adaptive_image';
import styles from './asset_images.module.css';
import { Icon } from './icon';

interface AssetProps {
  /** A path such as "assets/images/icons/mic.png". */
  readonly path: string;
}

/** A small image from the app's own assets. */
export function AssetImage({ path, size = 16 }: AssetProps & { readonly size?: number }) {
  return (
    <AdaptiveImage
      fallback={
        <span className={styles.missing} style={{ width: size, height: size }}>
          <Icon size={size} src={noImage} />
        </span>
      }
      height={size}
      sources={assetSources(path)}
      width={size}
    />
  );
}

/** A room image from the app's own assets, which fills its container. */
export function RoomAssetImage({ path }: AssetProps) {
  return (
    <AdaptiveImage
      fallback={
        <span className={styles.missingRoom}>
          <Icon size={28} src={room} />
        </span>
      }
      sources={assetSources(path)}
    />
  );
}

function assetSources(path: string): readonly string[] {
  const trimmed = path.trim();
  return trimmed ? [`/${trimmed}`] : [];
}
