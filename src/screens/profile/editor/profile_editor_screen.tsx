/*
 * Builds the editing screen around one ProfileEditor, which the header, the facts form, the photos
 * and both lists of posts share. useRefreshOnShow triggers the loading, and the editor's
 * observable state then decides whether progress and a failure notice appear. The retry button
 * calls the same load again. The selected tab is held here as an index and handed down together
 * with its setter.
 */
import bolt from '@material-symbols/svg-400/rounded/bolt.svg';
import info from '@material-symbols/svg-400/rounded/info.svg';
import photos from '@material-symbols/svg-400/rounded/photo_library.svg';
import stories from '@material-symbols/svg-400/rounded/web_stories.svg';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { tr } from '../../../i18n/translations';
import { BackButton } from '../../../ui/back_button';
import { LoadFailure } from '../../../ui/load_failure';
import { roomAccent } from '../../../ui/room_accent';
import { useRefreshOnShow } from '../../../ui/screen_visibility';
import { useFirstLoadFinished } from '../../../ui/use_auto_retry';
import { useUnsavedForm } from '../../shared/unsaved_form';
import styles from '../profile_screen.module.css';
import { type ProfileTab, ProfileTabs } from '../profile_tabs';
import { EditorHeader } from './editor_header';
import { FactsForm } from './facts_form';
import { OwnPhotos } from './own_photos';
import { OwnPosts } from './own_posts';
import { ProfileEditor } from './profile_editor';

/** The screen on which users edit their own profile. */
export const ProfileEditorScreen = observer(() => {
  // The initializer function makes React keep one editor for as long as the screen is mounted.
  // Passing a new editor directly would construct another one on each render.
  const [editor] = useState(() => new ProfileEditor());
  useUnsavedForm('profile', editor);
  const [tab, setTab] = useState(0);
  useRefreshOnShow(() => void editor.load());

  // The selected index refers to positions in this array, so index 0 opens the facts form. Moments
  // and stories use the same component with different parts of the editor.
  const tabs: readonly ProfileTab[] = [
    { label: 'profile_tab_info', icon: info, content: () => <FactsForm editor={editor} /> },
    { label: 'profile_tab_photos', icon: photos, content: () => <OwnPhotos editor={editor} /> },
    {
      label: 'profile_tab_moments',
      icon: bolt,
      content: () => <OwnPosts editor={editor.moment} isBusy={editor.isBusy} />,
    },
    {
      label: 'profile_tab_stories',
      icon: stories,
      content: () => <OwnPosts editor={editor.story} isBusy={editor.isBusy} />,
    },
  ];
  const isWaiting = editor.isBusy || editor.isLoading;
  // The failure notice needs both an incomplete editor and this flag. Its text depends on
  // isLoaded: if true, only a part failed, otherwise the whole load did.
  const wasLoaded = useFirstLoadFinished(editor.isLoading);
  return (
    <main
      aria-busy={isWaiting}
      aria-label={tr('edit_profile_title')}
      className={styles.screen}
      style={roomAccent()}
    >
      <header className={styles.bar} data-gives-way>
        <BackButton />
        <h1>{tr('edit_profile_title')}</h1>
      </header>
      {isWaiting && <progress aria-label={tr('edit_profile_title')} className={styles.progress} />}
      {!editor.isComplete && wasLoaded && (
        <LoadFailure
          isBusy={isWaiting}
          onRetry={() => void editor.load()}
          errorMessage={tr(editor.isLoaded ? 'profile_part_failed' : 'profile_load_failed')}
        />
      )}
      <EditorHeader editor={editor} />
      <ProfileTabs label={tr('edit_profile_title')} onSelect={setTab} selected={tab} tabs={tabs} />
    </main>
  );
});
