/*
 * Shows the top of a profile from the viewer's observable data, so it renders again when the
 * profile or its stories change. The picture is a button in every case, but it can only be pressed
 * while there are stories to open.
 */
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { tr } from '../../i18n/translations';
import { Name } from '../../ui/name';
import { Cover } from './cover';
import { ProfileAvatar } from './profile_avatar';
import styles from './profile_header.module.css';
import type { ProfileViewer } from './profile_viewer';
import { storyRing } from './story_ring';
import { showStories } from './story_viewer';

/** The cover, picture and name of a profile. If the member has stories, tapping the picture opens them. */
export const ProfileHeader = observer(({ viewer }: { readonly viewer: ProfileViewer }) => {
  const { profile } = viewer;
  const { avatar, name, status, tier } = profile;
  // The ring, the button's label and whether it is enabled all depend on this value, so they can't
  // contradict each other.
  const hasStories = viewer.posts.story.value.length > 0;
  // The tier determines both ends of the ring's gradient. A status of nothing but spaces is empty
  // after trimming and appears as a dash.
  const [start, end] = storyRing(tier);
  return (
    <header className={styles.header}>
      <div className={styles.cover}>
        <Cover profile={profile} />
      </div>
      <button
        aria-label={hasStories ? tr('profile_tab_stories') : name}
        className={styles.face}
        disabled={!hasStories}
        onClick={() => showStories(viewer, 0)}
        style={
          hasStories
            ? ({ '--ring': `linear-gradient(135deg, ${start}, ${end})` } as CSSProperties)
            : {}
        }
        type="button"
      >
        <ProfileAvatar avatar={avatar} icon={viewer.icon} name={viewer.nickname} />
      </button>
      <div className={styles.text}>
        <h2>
          <Name>{name}</Name>
        </h2>
        <p>
          <Name>{status.trim() || '—'}</Name>
        </p>
      </div>
    </header>
  );
});
