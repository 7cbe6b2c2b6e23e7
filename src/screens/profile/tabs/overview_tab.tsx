/*
 * Shows a profile's counts, activity times, links to other tabs and the text about the member. One
 * observer reads everything from the viewer and passes plain values to the small components below.
 * Counts that aren't known yet are passed as false and displayed as a dash, so they can't be
 * mistaken for a real zero.
 */
import bolt from '@material-symbols/svg-400/rounded/bolt.svg';
import likes from '@material-symbols/svg-400/rounded/favorite.svg';
import mic from '@material-symbols/svg-400/rounded/mic.svg';
import photosIcon from '@material-symbols/svg-400/rounded/photo_library.svg';
import gifts from '@material-symbols/svg-400/rounded/redeem.svg';
import clock from '@material-symbols/svg-400/rounded/schedule.svg';
import camera from '@material-symbols/svg-400/rounded/videocam.svg';
import views from '@material-symbols/svg-400/rounded/visibility.svg';
import storiesIcon from '@material-symbols/svg-400/rounded/web_stories.svg';
import { observer } from 'mobx-react-lite';
import type { Activity } from '../../../account/profile/profile_records';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import { WrittenText } from '../../../ui/written_text';
import type { ProfileViewer } from '../profile_viewer';
import styles from './overview_tab.module.css';

interface OverviewTabProps {
  readonly viewer: ProfileViewer;
  /**
   * Takes the index of a tab. The links below pass 2 for photos, 3 for moments and 4 for stories,
   * so these numbers must change along with the order of the tabs.
   */
  readonly onShow: (tab: number) => void;
}

/** A profile's statistics, and what the member has written about themselves. */
export const OverviewTab = observer(({ viewer, onShow }: OverviewTabProps) => {
  // This isLoaded covers only the profile. Photos, moments and stories each have their own,
  // because the viewer loads the photos first and the posts after them, so the numbers can appear
  // at different times.
  const { profile, photos, isLoaded } = viewer;
  const { moment: moments, story: stories } = viewer.posts;
  return (
    <div className={styles.overview}>
      <dl className={styles.counts}>
        <Count icon={views} label="profile_stat_views" value={isLoaded && profile.views} />
        <Count icon={likes} label="profile_stat_likes" value={isLoaded && profile.likes} />
        <Count icon={gifts} label="profile_stat_gifts" value={isLoaded && profile.gifts} />
      </dl>
      <dl className={styles.counts}>
        <TimeSpent activity={profile.talk} icon={mic} label="profile_stat_talk" />
        <TimeSpent activity={profile.camera} icon={camera} label="profile_stat_camera" />
        <TimeSpent activity={profile.presence} icon={clock} label="profile_stat_presence" />
      </dl>
      <div className={styles.pages}>
        <TabLink
          count={moments.isLoaded && moments.value.length}
          icon={bolt}
          label="profile_stat_moments"
          run={() => onShow(3)}
        />
        <TabLink
          count={stories.isLoaded && stories.value.length}
          icon={storiesIcon}
          label="profile_stat_stories"
          run={() => onShow(4)}
        />
        <TabLink
          // If the room already knows a photo of the member, show the count before all photos have been loaded.
          count={(photos.isLoaded || photos.value.length > 0) && photos.value.length}
          icon={photosIcon}
          label="profile_stat_photos"
          run={() => onShow(2)}
        />
      </div>
      <section className={styles.about}>
        <h3>{tr('about_me')}</h3>
        <p>
          <WrittenText text={profile.about || '—'} />
        </p>
      </section>
    </div>
  );
});

/**
 * The label is a translation key, which each component translates while rendering.
 */
interface Labeled {
  readonly icon: string;
  readonly label: TranslationKey;
}

/** The number of items, or false until the server has sent it. */
type KnownCount = number | false;

/**
 * Compares with false explicitly, because a check for falsy values would also turn a count of 0
 * into a dash.
 */
const countText = (count: KnownCount) => (count === false ? '—' : count);

/**
 * The values come from `isLoaded && number`, which is false before loading and the number
 * afterwards, even if it is 0.
 */
function Count({ icon, label, value }: Labeled & { readonly value: KnownCount }) {
  return (
    <div>
      <dt>
        <Icon size={18} src={icon} />
        {tr(label)}
      </dt>
      <dd>{countText(value)}</dd>
    </div>
  );
}

/**
 * Needs no loaded flag, since an empty duration already gives a dash. The share is a fraction of
 * 1, so 0.25 fills a quarter of the bar. A share of 0 still shows an empty bar; only undefined
 * leaves it out.
 */
function TimeSpent({ icon, label, activity }: Labeled & { readonly activity: Activity }) {
  const { duration, share } = activity;
  return (
    <div>
      <dt>
        <Icon size={18} src={icon} />
        {tr(label)}
      </dt>
      <dd>
        <bdi>{duration || '—'}</bdi>
        {share !== undefined && <progress aria-label={tr(label)} max={1} value={share} />}
      </dd>
    </div>
  );
}

interface TabLinkProps extends Labeled {
  readonly count: KnownCount;
  readonly run: () => void;
}

/**
 * The button works even while the count is still a dash.
 */
function TabLink({ icon, label, count, run }: TabLinkProps) {
  return (
    <button onClick={run} type="button">
      <Icon size={20} src={icon} />
      <span>{tr(label)}</span>
      <strong>{countText(count)}</strong>
    </button>
  );
}
