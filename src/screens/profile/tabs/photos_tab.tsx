/*
 * Renders the viewed profile's photos as a list keyed by photo id. When there are none, EmptyTab
 * gets the loaded flag, because an empty list alone doesn't say whether loading has finished.
 */
import { observer } from 'mobx-react-lite';
import { Picture } from '../picture';
import type { ProfileViewer } from '../profile_viewer';
import { EmptyTab } from './empty_tab';
import styles from './photos_tab.module.css';

export const PhotosTab = observer(({ viewer }: { readonly viewer: ProfileViewer }) => {
  const { value: photos, isLoaded } = viewer.photos;
  if (photos.length === 0) return <EmptyTab isLoaded={isLoaded} text="no_photos" />;
  return (
    <ul className={styles.photos}>
      {photos.map(({ id, picture }) => (
        <li key={id}>
          <Picture opens picture={picture} />
        </li>
      ))}
    </ul>
  );
});
