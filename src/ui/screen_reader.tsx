import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import styles from './screen_reader.module.css';
import { WrittenText } from './written_text';

/** Until then a screen reader has taken it over. Whoever comes upon it later would take it for new. */
const SHOWN_MS = 3000;
/** Nobody listens for longer, and others write what they like. */
const MAX_LENGTH = 500;
/** Each costs time whenever the user types a letter. */
const MAX_NEWS = 5;

interface Announcement {
  readonly key: number;
  readonly text: string;
  readonly isStillNews?: IsStillNews | undefined;
}

/** Whether it is still worth saying. */
type IsStillNews = () => boolean;

const announcements = observable.box<readonly Announcement[]>([], { deep: false });
let lastKey = 0;
/** Says the newest that found no room. */
let announceNext = () => {};

/**
 * Tells those who can't see the screen what others see there, wherever in the app they are. Over an open microphone
 * others hear it, too. Of what may come without end, which has `isNews`, a few stand there at once, and then the
 * newest if it still is.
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

/** Where it is said. Always there: of a region that comes with its words nobody says anything. */
export const LiveRegion = observer(() => (
  <div aria-atomic={false} aria-live="polite" className={styles.announcements} role="status">
    {announcements.get().map(({ key, text }) => (
      <p key={key}>
        <WrittenText text={text} />
      </p>
    ))}
  </div>
));
