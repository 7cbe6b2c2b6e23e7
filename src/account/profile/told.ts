import { makeObservable, observable, observableRef, runInAction } from 'mobx';
import { type Timer, timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';

/** By then at the latest servers tell what was written to them. Mostly that takes some seconds. */
const LATEST_MS = 60_000;
const PAUSE_MS = 4_000;

/** Lays something over what is told. Where that shows it already, it comes back as it is. */
export type Lay<Answer> = (told: Answer) => Answer;

interface Write {
  readonly subject: string;
  readonly at: number;
  readonly lay: (told: never) => unknown;
}

/** What the user has written of late, be it on a screen that is closed by now. */
let written: readonly Write[] = [];

/**
 * What a server tells of something, as the user knows it: since its reading is some seconds behind its
 * writing, what they have written is laid over each answer until one shows it.
 */
export class Told<Answer> {
  /** The server has told it. */
  isKnown = false;
  /** It gave no answer to the last question. */
  hasFailed = false;
  private asked = 0;
  private answered = 0;
  /** Asks again until an answer shows what was written. */
  private next: Timer | null = null;

  constructor(
    /** Such as "moment 77": what is written to it on any screen counts on all of them. */
    private readonly subject: string,
    /** Resolves with null where the server doesn't tell. */
    private readonly ask: () => Promise<Answer | null>,
    /** Until it is told, what is known otherwise. */
    public now: Answer,
  ) {
    makeObservable(this, { now: observableRef, isKnown: observable, hasFailed: observable });
  }

  /** Resolves with the answer itself, null where the server doesn't tell. */
  async load(): Promise<Answer | null> {
    this.asked += 1;
    const question = this.asked;
    const answer = await this.ask();
    runInAction(() => {
      // A late answer never comes after a newer one.
      if (question < this.answered) return;
      const lays = this.recentLays();
      this.hasFailed = answer === null;
      if (answer !== null) {
        this.answered = question;
        this.isKnown = true;
        this.now = lays.reduce<Answer>((told, lay) => lay(told), answer);
      }
      this.next?.cancel();
      if (lays.length === 0 || this.now === answer) return;
      this.next = platform.clock.after(PAUSE_MS, () => void this.load());
    });
    return answer;
  }

  /** What the user has written shows from now on. */
  write(lay: Lay<Answer>): void {
    written = [...written, { subject: this.subject, at: platform.clock.now(), lay }];
    this.now = lay(this.now);
  }

  private recentLays(): readonly Lay<Answer>[] {
    written = written.filter(({ at }) => timeSince(platform.clock, at) < LATEST_MS);
    return written
      .filter(({ subject }) => subject === this.subject)
      .map(({ lay }) => lay as Lay<Answer>);
  }
}

/** Puts what was saved where the server still tells what was there before. */
export function inPlaceOf<Thing extends object>(before: Thing, saved: Partial<Thing>): Lay<Thing> {
  const names = Object.keys(saved) as (keyof Thing)[];
  const changed = names.filter((name) => saved[name] !== before[name]);
  return (told) => {
    const late = changed.filter((name) => told[name] === before[name]);
    if (late.length === 0) return told;
    return { ...told, ...Object.fromEntries(late.map((name) => [name, saved[name]])) };
  };
}
