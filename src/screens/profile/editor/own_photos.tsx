/*
 * Shows the user's own photos in a grid, with buttons to add and delete them. The list comes from
 * `editor.photos` and the changes go back through the editor, so the grid and the count follow
 * that list without any state here.
 */
import add from '@material-symbols/svg-400/rounded/add_photo_alternate.svg';
import bin from '@material-symbols/svg-400/rounded/delete.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { hasServerId } from '../../../remote/lagging_value';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { Picture } from '../picture';
import { EmptyTab } from '../tabs/empty_tab';
import grid from '../tabs/photos_tab.module.css';
import form from './facts_form.module.css';
import styles from './own_photos.module.css';
import type { ProfileEditor } from './profile_editor';

/**
 * A photo gets its delete button only once it has an id from the server, because `deletePhoto` is
 * given that id. The add button is disabled while a change is pending.
 */
export const OwnPhotos = observer(({ editor }: { readonly editor: ProfileEditor }) => {
  // The list can be empty just because it isn't loaded yet, so `isLoaded` goes to `EmptyTab` along
  // with the text.
  const { value: photos, isLoaded } = editor.photos;
  return (
    <>
      <div className={styles.head}>
        <div className={form.buttons}>
          <button disabled={editor.isBusy} onClick={() => editor.addPhoto()} type="button">
            <Icon size={20} src={add} />
            {tr('edit_profile_add_photo')}
          </button>
        </div>
        <span>{tr('edit_profile_photos_count', { count: photos.length })}</span>
      </div>
      {photos.length === 0 && <EmptyTab isLoaded={isLoaded} text="no_photos" />}
      <ul className={grid.photos}>
        {photos.map((photo) => (
          <li key={photo.id}>
            <Picture opens picture={photo.picture} />
            {hasServerId(photo) && (
              <IconButton
                icon={bin}
                label={tr('profile_photo_delete')}
                size={20}
                className={styles.delete}
                onClick={() => editor.deletePhoto(photo.id)}
              />
            )}
          </li>
        ))}
      </ul>
    </>
  );
});
