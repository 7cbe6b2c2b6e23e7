/*
 * Shows a member's stories as pages that scroll sideways, and keeps track of the one on screen.
 * Scrolling determines the current story, while a change in the list of stories scrolls back to
 * it. The stories are read from the viewer's observable posts, so new likes, views and reloads
 * rerender the pages. Each story that comes on screen is reported as viewed, and the dialog closes
 * once there is none left.
 */
import close from '@material-symbols/svg-400/rounded/close.svg';
import comment from '@material-symbols/svg-400/rounded/comment.svg';
import like from '@material-symbols/svg-400/rounded/favorite.svg';
import liked from '@material-symbols/svg-400/rounded/favorite-fill.svg';
import seen from '@material-symbols/svg-400/rounded/visibility.svg';
import { observer } from 'mobx-react-lite';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { Post } from '../../account/profile/profile_records';
import { tr, withColon } from '../../i18n/translations';
import { hasServerId } from '../../remote/lagging_value';
import { showDialog } from '../../ui/dialogs';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { WrittenText } from '../../ui/written_text';
import { showComments } from './comments_sheet';
import { Picture } from './picture';
import type { ProfileViewer } from './profile_viewer';
import styles from './story_viewer.module.css';

/** Shows the stories one by one in full screen, starting at the index `first`. */
export function showStories(viewer: ProfileViewer, first: number): void {
  void showDialog({
    label: tr('profile_tab_stories'),
    kind: 'page',
    content: (close) => <StoryPages first={first} onClose={() => close()} viewer={viewer} />,
  });
}

interface StoryPagesProps {
  readonly viewer: ProfileViewer;
  readonly first: number;
  readonly onClose: () => void;
}

/**
 * New stories may appear, and old ones expire, while the user is watching. The current story stays on screen as
 * long as it exists.
 */
const StoryPages = observer(({ viewer, first, onClose }: StoryPagesProps) => {
  const { value: stories } = viewer.posts.story;
  // Holds the id and not the index, because an index would point to a different story as soon as
  // one is added or removed before it.
  const [currentId, setCurrentId] = useState(stories[first]?.id);
  const lastIndex = useRef(first);
  const pages = useRef<HTMLDivElement>(null);

  const foundIndex = stories.findIndex(({ id }) => id === currentId);
  // If the current story is gone, the one that took its place is shown, or the last one. With A, B
  // and C, losing B at index 1 gives min(1, 1) = 1, which is C. Losing C at index 2 gives min(2,
  // 1) = 1, which is B. An empty list gives -1, so shownId is undefined.
  const storyIndex = foundIndex >= 0 ? foundIndex : Math.min(lastIndex.current, stories.length - 1);
  const shownId = stories[storyIndex]?.id;

  // Depends on the id and not on the story object: reportView replaces the story with a copy that
  // has the new view count, so depending on the object would send another report after each reply.
  useEffect(() => {
    if (shownId === undefined) onClose();
    else void viewer.reportView(shownId);
  }, [shownId, viewer, onClose]);
  // Runs on mount, which opens the story at `first`, and when stories are added, removed or
  // reordered. The joined ids are the dependency because a like or a view count creates a new
  // array with the same ids, which must not move the pages. A layout effect runs before the
  // browser paints, so a story inserted in front of the current one causes no visible jump.
  useLayoutEffect(() => {
    lastIndex.current = storyIndex;
    pages.current?.children[storyIndex]?.scrollIntoView({ behavior: 'instant', inline: 'start' });
  }, [stories.map(({ id }) => id).join()]);

  const applyScroll = () => {
    const { scrollLeft, clientWidth } = pages.current!;
    // scrollLeft is negative in right-to-left layouts, hence the absolute value. With pages 400
    // pixels wide, both 790 and -790 give 1.975, which rounds to index 2. The next story becomes
    // current when half of it is visible.
    const next = Math.round(Math.abs(scrollLeft) / clientWidth);
    lastIndex.current = next;
    setCurrentId(stories[next]?.id);
  };
  return (
    <div className={styles.viewer}>
      <div className={styles.pages} onScroll={applyScroll} ref={pages}>
        {stories.map((story) => (
          <Story key={story.id} story={story} viewer={viewer} />
        ))}
      </div>
      <div
        aria-label={tr('story_number', { number: storyIndex + 1, count: stories.length })}
        className={styles.progress}
        role="img"
      >
        {stories.map(({ id }, index) => (
          <span data-seen={index <= storyIndex} key={id} />
        ))}
      </div>
      <IconButton icon={close} label={tr('close')} className={styles.close} onClick={onClose} />
    </div>
  );
});

/**
 * Without a server id, a story has only its picture and text, since likes and comments are sent by
 * id.
 */
function Story({ story, viewer }: { readonly story: Post; readonly viewer: ProfileViewer }) {
  return (
    <section className={styles.story}>
      <Picture picture={story.picture} fit="contain" />
      <div className={styles.foot}>
        {story.text && (
          <p>
            <WrittenText text={story.text} />
          </p>
        )}
        {hasServerId(story) && (
          <div className={styles.counts}>
            <span>
              <Icon size={20} src={seen} />
              {story.views}
            </span>
            <button
              aria-label={`${withColon(tr('profile_stat_likes'))} ${story.likes}`}
              aria-pressed={story.isLiked}
              onClick={() => viewer.togglePostLike('story', story)}
              type="button"
            >
              <Icon src={story.isLiked ? liked : like} />
              {story.likes}
            </button>
            <button
              aria-label={`${withColon(tr('comments_title'))} ${story.commentCount}`}
              onClick={() => showComments(viewer, 'story', story.id)}
              type="button"
            >
              <Icon src={comment} />
              {story.commentCount}
            </button>
          </div>
        )}
      </div>
    </section>
  );
}
