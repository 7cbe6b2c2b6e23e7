/*
 * Steps through timed phases and publishes the progress and text of the current one as observable
 * state. The times are fixed and don't depend on any loading work. Aborting the signal skips the
 * phases that haven't begun.
 */
import { makeAutoObservable } from 'mobx';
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

const SHORTEST_MS = 1050;

/** What the splash tells while the app opens. */
export class BootFlow {
  progress = 6;
  statusText = 'Kestro';

  constructor() {
    // Also turns `show` into an action. It assigns both fields before its first await, so
    // observers see the new progress and text together.
    makeAutoObservable(this);
  }

  /** Goes through the phases; ends early when the signal fires. */
  async run(signal: AbortSignal): Promise<void> {
    const start = platform.clock.now();
    for (const phase of PHASES) await this.show(phase, signal);
    // The four phases hold for 950 ms, which leaves about 100 ms to wait. Late timers reduce this,
    // down to nothing. READY adds its 180 ms afterwards.
    const left = SHORTEST_MS - (platform.clock.now() - start);
    if (left > 0 && !signal.aborted) await sleep(platform.clock, left);
    await this.show(READY, signal);
  }

  private async show(phase: Phase, signal: AbortSignal): Promise<void> {
    // An abort doesn't interrupt a sleep: the current hold runs out, then the remaining calls
    // return here.
    if (signal.aborted) return;
    this.progress = phase.progress;
    this.statusText = phase.text[translations.language];
    await sleep(platform.clock, phase.holdMs);
  }
}
