import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import styles from './screen_reader.module.css';
import { WrittenText } from './written_text';

/**
 * By then, screen readers have picked up the text. If it stayed longer, users who come across it
 * would take it for new.
 */
const SHOWN_MS = 3000;
/** Nobody listens to longer text, and other people's messages can have any length. */
const MAX_LENGTH = 500;
/** Each announcement slows down the user's typing a little. */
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
/** Announces the newest text that exceeded `MAX_NEWS`. */
let announceNext = () => {};

/**
 * Announces a change that others see on the screen, wherever the user is in the app. Other people
 * may hear it over an open microphone. Pass `isStillNews` for texts that can arrive endlessly: only
 * a few of them are announced at once, followed by the newest one if it is still relevant.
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
