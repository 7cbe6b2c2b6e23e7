import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import styles from './screen_reader.module.css';
import { WrittenText } from './written_text';

/**
 * How long an announcement stays in the page: long enough for screen readers to pick it up. Users
 * who came across it later would think it was new.
 */
const SHOWN_MS = 3000;
/** In characters. Messages from other users can have any length, but nobody listens to longer ones. */
const MAX_LENGTH = 500;
/**
 * The maximum number of chat messages announced at once. Each announcement slows down the user's
 * typing a little.
 */
const MAX_NEWS = 5;

interface Announcement {
  readonly key: number;
  readonly text: string;
  readonly isStillNews?: IsStillNews | undefined;
}

/** Whether the announcement is still relevant. */
type IsStillNews = () => boolean;

const announcements = observable.box<readonly Announcement[]>([], { deep: false });
let lastKey = 0;
/** Announces the newest message that was held back because of `MAX_NEWS`. */
let announceNext = () => {};

/**
 * Announces a change that sighted users see on the screen. Works on all screens. People in the
 * room may hear the announcement over an open microphone. Pass `isStillNews` for messages that can
 * arrive in large numbers: only a few are announced at once, followed by the newest one if it is
 * still relevant.
 */
export function announceToScreenReader(text: string, isStillNews?: IsStillNews): void {
  if (isStillNews && announcements.get().filter((one) => one.isStillNews).length === MAX_NEWS) {
    announceNext = () => isStillNews() && announceToScreenReader(text, isStillNews);
    return;
  }
  lastKey += 1;
  const announcement = { key: lastKey, text: text.slice(0, MAX_LENGTH), isStillNews };
  const replaceAll = (all: readonly Announcement[]) => runInAction(() => announcements.set(all));
  replaceAll([...announcements.get(), announcement]);
  setTimeout(() => {
    replaceAll(announcements.get().filter((one) => one !== announcement));
    if (!isStillNews) return;
    announceNext();
    announceNext = () => {};
  }, SHOWN_MS);
}

/**
 * Contains the announcements. Always rendered, because screen readers ignore the initial content of
 * a new live region.
 */
export const LiveRegion = observer(() => (
  <div aria-atomic={false} aria-live="polite" className={styles.announcements} role="status">
    {announcements.get().map(({ key, text }) => (
      <p key={key}>
        <WrittenText text={text} />
      </p>
    ))}
  </div>
));
