/*
 * Plays a fixed sequence of progress steps on an element that the page already contains. `run`
 * shows one phase after another, waits if they took less than the minimum time, and ends with the
 * ready phase. The percentages are constants and don't measure any loading. The element stays
 * until `close` removes it, so the caller decides what else happens first.
 */
import { type LanguageCode, translations } from '../../i18n/translations';
import { sleep } from '../../platform/clock';
import { platform } from '../../platform/platform';

interface Phase {
  readonly progress: number;
  readonly text: Readonly<Record<LanguageCode, string>>;
  readonly holdMs: number;
}

const PHASES: readonly Phase[] = [
  {
    progress: 10,
    text: { ar: 'تهيئة Kestro', en: 'Preparing Kestro', fr: 'Préparation de Kestro' },
    holdMs: 190,
  },
  {
    progress: 32,
    text: {
      ar: 'تجهيز حسابك والجلسة',
      en: 'Preparing your session',
      fr: 'Préparation de votre session',
    },
    holdMs: 250,
  },
  {
    progress: 54,
    text: {
      ar: 'تحميل الشبكات والغرف',
      en: 'Loading networks and rooms',
      fr: 'Chargement des réseaux et salons',
    },
    holdMs: 260,
  },
  {
    progress: 84,
    text: {
      ar: 'ترتيب تجربتك',
      en: 'Polishing your experience',
      fr: 'Finalisation de votre expérience',
    },
    holdMs: 250,
  },
];

const READY: Phase = {
  progress: 100,
  text: { ar: 'جاهز للدخول', en: 'Ready to enter', fr: 'Prêt à entrer' },
  holdMs: 180,
};

/**
 * Applies to `PHASES` without `READY`. Their holds add up to 950 ms, so `run` waits about 100 ms
 * more, and the whole takes about 1230 ms. If slow timers stretch them beyond 1050 ms, it doesn't
 * wait.
 */
const SHORTEST_MS = 1050;

/** What the page shows from its first moment on, while the app gets ready behind it. */
export class Opening {
  private readonly element = document.getElementById('opening')!;
  /**
   * Must be declared after `element`, because fields are initialized in order.
   */
  private readonly bar = this.element.querySelector('[role=progressbar]')!;

  /** Goes through the phases. */
  async run(): Promise<void> {
    const start = platform.clock.now();
    for (const phase of PHASES) await this.show(phase);
    const left = SHORTEST_MS - (platform.clock.now() - start);
    if (left > 0) await sleep(platform.clock, left);
    await this.show(READY);
  }

  close(): void {
    this.element.remove();
  }

  private async show({ progress, text, holdMs }: Phase): Promise<void> {
    // Looked up for each phase, so a change of language shows from the next one on.
    const words = text[translations.language];
    this.say(words);
    this.bar.ariaLabel = words;
    this.bar.ariaValueNow = `${progress}`;
    // `inlineSize` follows the text direction, so the bar fills from the right in Arabic.
    this.bar.querySelector('div')!.style.inlineSize = `${progress}%`;
    this.element.querySelector('.percent')!.textContent = `${progress}%`;
    await sleep(platform.clock, holdMs);
  }

  private say(words: string): void {
    const status = this.element.querySelector('.status')!;
    // Keeps the previous words beside the new ones, hidden from screen readers: "Preparing your
    // session" stays as the first child when "Loading networks and rooms" arrives. Older words are
    // dropped, so there are two children at most. The page must supply a first child for the first
    // call.
    const before = status.lastElementChild!.cloneNode(true) as Element;
    before.ariaHidden = 'true';
    const now = document.createElement('span');
    now.textContent = words;
    status.replaceChildren(before, now);
  }
}
