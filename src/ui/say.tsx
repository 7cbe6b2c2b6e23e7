import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import styles from './say.module.css';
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
  /** More of them may come without end: a few stand there at once, then the newest. Those between go unsaid. */
  readonly isOneOfMany: boolean;
}

const said = observable.box<readonly Sentence[]>([], { deep: false });
let lastKey = 0;
/** The newest one that found no room. */
let waiting: string | null = null;

/**
 * Tells those who can't see the screen what others see there, wherever in the app they are. Over an open microphone
 * others hear it, too.
 */
export function say(text: string, isOneOfMany = false): void {
  if (isOneOfMany && said.get().filter((one) => one.isOneOfMany).length === MOST_OF_MANY) {
    waiting = text;
    return;
  }
  lastKey += 1;
  const sentence = { key: lastKey, text: text.slice(0, LONGEST), isOneOfMany };
  const change = (all: readonly Sentence[]) => runInAction(() => said.set(all));
  change([...said.get(), sentence]);
  setTimeout(() => {
    change(said.get().filter((one) => one !== sentence));
    if (!isOneOfMany || waiting === null) return;
    say(waiting, true);
    waiting = null;
  }, TAKEN_MS);
}

/** Where it is said. Always there: of a region that comes with its words nobody says anything. */
export const Said = observer(() => (
  <div aria-atomic={false} aria-live="polite" className={styles.said} role="status">
    {said.get().map(({ key, text }) => (
      <p key={key}>
        <WrittenText text={text} />
      </p>
    ))}
  </div>
));
