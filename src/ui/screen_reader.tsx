import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import styles from './screen_reader.module.css';
import { WrittenText } from './written_text';

/** Until then a screen reader has taken it over. Whoever comes upon it later would take it for new. */
const TAKEN_MS = 3000;
/** Nobody listens for longer, and others write what they like. */
const LONGEST = 500;
/** Each costs time whenever the user types a letter. */
const MOST_OF_MANY = 5;

interface Sentence {
  readonly key: number;
  readonly text: string;
  readonly isNews?: IsNews | undefined;
}

/** Whether it is still worth saying. */
type IsNews = () => boolean;

const said = observable.box<readonly Sentence[]>([], { deep: false });
let lastKey = 0;
/** Says the newest that found no room. */
let sayNext = () => {};

/**
 * Tells those who can't see the screen what others see there, wherever in the app they are. Over an open microphone
 * others hear it, too. Of what may come without end, which has `isNews`, a few stand there at once, and then the
 * newest if it still is.
 */
export function announceToScreenReader(text: string, isNews?: IsNews): void {
  if (isNews && said.get().filter((one) => one.isNews).length === MOST_OF_MANY) {
    sayNext = () => isNews() && announceToScreenReader(text, isNews);
    return;
  }
  lastKey += 1;
  const sentence = { key: lastKey, text: text.slice(0, LONGEST), isNews };
  const change = (all: readonly Sentence[]) => runInAction(() => said.set(all));
  change([...said.get(), sentence]);
  setTimeout(() => {
    change(said.get().filter((one) => one !== sentence));
    if (!isNews) return;
    sayNext();
    sayNext = () => {};
  }, TAKEN_MS);
}

/** Where it is said. Always there: of a region that comes with its words nobody says anything. */
export const LiveRegion = observer(() => (
  <div aria-atomic={false} aria-live="polite" className={styles.said} role="status">
    {said.get().map(({ key, text }) => (
      <p key={key}>
        <WrittenText text={text} />
      </p>
    ))}
  </div>
));
