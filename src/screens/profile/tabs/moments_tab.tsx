/*
 * Shows a member's moments as cards with buttons for likes and comments. The tab observes the
 * viewer's list and passes plain moment objects to memoized cards, and the buttons call back into
 * the viewer or open the comments.
 */
import comment from '@material-symbols/svg-400/rounded/comment.svg';
import like from '@material-symbols/svg-400/rounded/favorite.svg';
import liked from '@material-symbols/svg-400/rounded/favorite-fill.svg';
import { observer } from 'mobx-react-lite';
import { memo } from 'react';
import { Virtualizer } from 'virtua';
import type { Post } from '../../../account/profile/profile_records';
import { tr, withColon } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import { showComments } from '../comments_sheet';
import { MomentCard } from '../moment_card';
import type { ProfileViewer } from '../profile_viewer';
import { EmptyTab } from './empty_tab';
import styles from './moments_tab.module.css';

/** The member's moments. The list scrolls with the page, and only renders moments close to the visible area. */
export const MomentsTab = observer(({ viewer }: { readonly viewer: ProfileViewer }) => {
  const { value: moments, isLoaded } = viewer.posts.moment;
  // The list's own isLoaded is passed on, so an empty list shows nothing at all until the moments
  // have been loaded.
  if (moments.length === 0) return <EmptyTab isLoaded={isLoaded} text="no_moments_yet" />;
  return (
    <Virtualizer as="ul" data={moments} item="li">
      {(moment) => <Moment key={moment.id} moment={moment} viewer={viewer} />}
    </Virtualizer>
  );
});

interface MomentProps {
  readonly moment: Post;
  readonly viewer: ProfileViewer;
}

/**
 * Rerenders only if it gets a different moment object or viewer. When B in a list of A, B and C is
 * liked, the viewer's updatePost copies B and returns A and C as they are, so their cards can be
 * skipped. Moments must therefore be replaced and not modified in place, or the card would keep
 * showing the old count.
 */
const Moment = memo(({ moment, viewer }: MomentProps) => (
  <MomentCard post={moment}>
    <button
      aria-label={`${withColon(tr('profile_stat_likes'))} ${moment.likes}`}
      aria-pressed={moment.isLiked}
      className={styles.like}
      onClick={() => viewer.togglePostLike('moment', moment)}
      type="button"
    >
      <Icon size={22} src={moment.isLiked ? liked : like} />
      {moment.likes}
    </button>
    <button
      aria-label={`${withColon(tr('comments_title'))} ${moment.commentCount}`}
      onClick={() => showComments(viewer, 'moment', moment.id)}
      type="button"
    >
      <Icon size={22} src={comment} />
      {moment.commentCount}
    </button>
  </MomentCard>
));
