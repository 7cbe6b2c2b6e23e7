/*
 * Lists the viewed profile's stories as buttons, each with a picture and a caption. Pressing one
 * passes the viewer and the story's index to showStories, so the order here must stay that of
 * viewer.posts.story.
 */
import { observer } from 'mobx-react-lite';
import { dirAndLang } from '../../../i18n/direction';
import { tr, withColon } from '../../../i18n/translations';
import { Picture } from '../picture';
import type { ProfileViewer } from '../profile_viewer';
import { showStories } from '../story_viewer';
import { EmptyTab } from './empty_tab';
import styles from './stories_tab.module.css';

export const StoriesTab = observer(({ viewer }: { readonly viewer: ProfileViewer }) => {
  const { value: stories, isLoaded } = viewer.posts.story;
  if (stories.length === 0) return <EmptyTab isLoaded={isLoaded} text="profile_no_stories" />;
  return (
    <ul className={styles.stories}>
      {stories.map(({ id, picture, text, createdAt }, index) => {
        // Counts from 1 for people, while showStories gets the index from 0: the first of three
        // stories has number 1 and count 3.
        const position = tr('story_number', { number: index + 1, count: stories.length });
        // A story without text falls back to its creation time, both on screen and in the button's
        // label.
        const caption = text || createdAt;
        return (
          <li key={id}>
            <button
              aria-label={`${withColon(position)} ${caption}`}
              onClick={() => showStories(viewer, index)}
              type="button"
            >
              <Picture picture={picture} />
              <span className={styles.caption}>
                <bdi {...dirAndLang(text, 'ltr')}>{caption}</bdi>
              </span>
            </button>
          </li>
        );
      })}
    </ul>
  );
});
