import type { LanguageCode } from '../../i18n/texts';
import { sleep } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { animatePhases } from './phase_animation';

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

const MIN_DURATION_MS = 1050;

/**
 * The time at which the page's HTML was ready. The loading phases are timed from then on, so that
 * drawing the splash screen counts as part of the first phase.
 */
function createdAt(): number {
  const [page] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return platform.clock.now() - (page ? performance.now() - page.domInteractive : 0);
}

/** The page's first content, which covers the app while it is loading and rendering. */
export class SplashScreen {
  private readonly start = createdAt();
  private readonly element = document.getElementById('opening')!;
  private readonly bar = this.element.querySelector('[role=progressbar]')!;
  private language: LanguageCode = 'en';

  /** Displays the loading phases. Resolves when they are over. */
  async run(language: LanguageCode): Promise<void> {
    this.language = language;
    this.element.lang = language;
    this.element.dir = language === 'ar' ? 'rtl' : 'ltr';
    this.animate(PHASES, this.start);
    let phaseEnd = this.start;
    for (const phase of PHASES) {
      this.updateAria(phase);
      phaseEnd += phase.holdMs;
      await this.sleepUntil(phaseEnd);
    }
    await this.sleepUntil(this.start + MIN_DURATION_MS);
  }

  /**
   * Displays "Ready to enter" after the loading phases. The display time of this text starts when
   * the method is called, but not before `MIN_DURATION_MS` is over. So the text adds no delay if the
   * phases take longer.
   */
  async finish(phases: Promise<void>): Promise<void> {
    const readyAt = Math.max(platform.clock.now(), this.start + MIN_DURATION_MS);
    await phases;
    this.animate([READY], platform.clock.now());
    this.updateAria(READY);
    await this.sleepUntil(readyAt + READY.holdMs);
  }

  close(): void {
    this.element.remove();
  }

  /** Resolves immediately if this time has passed, so that a delay on a busy phone shortens the next phase. */
  private sleepUntil(time: number): Promise<void> {
    return sleep(platform.clock, Math.max(0, time - platform.clock.now()));
  }

  private animate(phases: readonly Phase[], startTime: number): void {
    const localizedPhases = phases.map(({ text, ...phase }) => ({
      ...phase,
      text: text[this.language],
    }));
    animatePhases(this.element, localizedPhases, startTime - platform.clock.now());
  }

  /** Describes the phase for screen readers. */
  private updateAria({ progress, text }: Phase): void {
    this.bar.ariaLabel = text[this.language];
    this.bar.ariaValueNow = `${progress}`;
  }
}
