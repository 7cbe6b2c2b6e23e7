/*
 * Shows a member's profile from a single ProfileViewer, which the bar, the header and all five
 * tabs share. An effect lets the viewer follow the member while the screen is mounted. Its
 * observable state drives the progress bar, the failure notice and the buttons in the bar, and
 * taps call back into the viewer or open the editor or the report dialog.
 */
import bolt from '@material-symbols/svg-400/rounded/bolt.svg';
import edit from '@material-symbols/svg-400/rounded/edit.svg';
import like from '@material-symbols/svg-400/rounded/favorite.svg';
import liked from '@material-symbols/svg-400/rounded/favorite-fill.svg';
import flag from '@material-symbols/svg-400/rounded/flag.svg';
import info from '@material-symbols/svg-400/rounded/info.svg';
import person from '@material-symbols/svg-400/rounded/person.svg';
import photos from '@material-symbols/svg-400/rounded/photo_library.svg';
import stories from '@material-symbols/svg-400/rounded/web_stories.svg';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../i18n/translations';
import { ownNameStatus } from '../../session/own_member';
import { BackButton } from '../../ui/back_button';
import { IconButton } from '../../ui/icon_button';
import { LoadFailure } from '../../ui/load_failure';
import { Name } from '../../ui/name';
import { roomAccent } from '../../ui/room_accent';
import { useFirstLoadFinished } from '../../ui/use_auto_retry';
import { editProfile } from './edit_profile';
import { ProfileHeader } from './profile_header';
import styles from './profile_screen.module.css';
import { type ProfileTab, ProfileTabs } from './profile_tabs';
import { ProfileViewer } from './profile_viewer';
import { showReportDialog } from './report_dialog';
import { FactsTab } from './tabs/facts_tab';
import { MomentsTab } from './tabs/moments_tab';
import { OverviewTab } from './tabs/overview_tab';
import { PhotosTab } from './tabs/photos_tab';
import { StoriesTab } from './tabs/stories_tab';

/** The profile of a member, opened from the room. */
export const ProfileScreen = observer(({ nameId }: { readonly nameId: number }) => {
  // The viewer is created on the first render only. A later change of nameId wouldn't replace it,
  // so another member's profile needs a newly mounted screen.
  const [viewer] = useState(() => new ProfileViewer(nameId));
  const [tab, setTab] = useState(0);
  // React calls the function that follow returns when the screen unmounts. Without returning it,
  // the viewer would keep following the member after the screen is gone.
  useEffect(() => viewer.follow(), [viewer]);

  const wasLoaded = useFirstLoadFinished(viewer.isLoading);
  const { name } = viewer.profile;
  // The overview gets setTab to open other tabs by their index, so the order of these entries
  // matters to it as well.
  const tabs: readonly ProfileTab[] = [
    {
      label: 'profile_tab_profile',
      icon: person,
      content: () => <OverviewTab onShow={setTab} viewer={viewer} />,
    },
    { label: 'profile_tab_info', icon: info, content: () => <FactsTab viewer={viewer} /> },
    { label: 'profile_tab_photos', icon: photos, content: () => <PhotosTab viewer={viewer} /> },
    { label: 'profile_tab_moments', icon: bolt, content: () => <MomentsTab viewer={viewer} /> },
    { label: 'profile_tab_stories', icon: stories, content: () => <StoriesTab viewer={viewer} /> },
  ];
  // One missing list, moments or stories, is enough for the failure notice. It speaks of a failed
  // part if the viewer itself is loaded, and of a failed profile otherwise.
  return (
    <main aria-label={name} className={styles.screen} style={roomAccent()}>
      <Bar viewer={viewer} />
      {viewer.isLoading && <progress aria-label={name} className={styles.progress} />}
      <ProfileHeader viewer={viewer} />
      {!(viewer.posts.moment.isLoaded && viewer.posts.story.isLoaded) && wasLoaded && (
        <LoadFailure
          isBusy={viewer.isLoading}
          onRetry={() => void viewer.load()}
          errorMessage={tr(viewer.isLoaded ? 'profile_part_failed' : 'profile_load_failed')}
        />
      )}
      <ProfileTabs label={name} onSelect={setTab} selected={tab} tabs={tabs} />
    </main>
  );
});

const Bar = observer(({ viewer }: { readonly viewer: ProfileViewer }) => {
  // The nickname takes precedence in the heading. The profile's name follows in small print only
  // if it differs: 'Sara' with the profile name 'Sara' appears once.
  const { profile, nickname, isOwn, isLoading, isLoaded } = viewer;
  // The label names what the next tap does, while the icon shows the current state.
  const likeLabel = tr(profile.isLiked ? 'remove_from_favorites' : 'add_to_favorites');
  // Editing is offered on the user's own profile unless the name is a guest's, and reporting on
  // other profiles only. The like button waits for isLoaded, because before that isLiked doesn't
  // come from a loaded profile.
  return (
    <header aria-busy={isLoading} className={styles.bar}>
      <BackButton />
      <h1>
        <Name>{nickname || profile.name}</Name>
        {nickname && profile.name !== nickname && (
          <small>
            <Name>{profile.name}</Name>
          </small>
        )}
      </h1>
      {isOwn && ownNameStatus() !== 'guest' && (
        <IconButton icon={edit} label={tr('edit_profile')} onClick={editProfile} />
      )}
      {isLoaded && (
        <IconButton
          icon={profile.isLiked ? liked : like}
          label={likeLabel}
          onClick={() => viewer.toggleProfileLike()}
        />
      )}
      {!isOwn && (
        <IconButton
          icon={flag}
          label={tr('report')}
          onClick={() => showReportDialog(viewer.nameId, viewer.writtenName || profile.name)}
        />
      )}
    </header>
  );
});
