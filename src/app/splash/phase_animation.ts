interface ShownPhase {
  /** In hundredths. */
  readonly progress: number;
  readonly words: string;
  readonly holdMs: number;
}

/** In which one text fades into the next, and in which the bar grows. */
const FADE_MS = 220;
const GROWTH_MS = 380;
const GROWTH = 'cubic-bezier(0.22, 0.8, 0.22, 1)';

/**
 * Shows phases one after the other, from the progress that the bar tells; the first begins after the
 * delay. The browser gets them all at once and plays them beside the page, which is busy with loading:
 * changed by a script, they would come late and hold it up.
 */
export function animatePhases(
  opening: HTMLElement,
  phases: readonly ShownPhase[],
  delay: number,
): void {
  const begins = phases.map((_, index) =>
    phases.slice(0, index).reduce((sum, { holdMs }) => sum + holdMs, 0),
  );
  const duration = begins.at(-1)! + GROWTH_MS;
  const [status, percent, bar] = ['.status', '.percent', '[role=progressbar]'].map(
    (place) => opening.querySelector(place)!,
  ) as [Element, Element, Element];
  // Two at a time would keep the page busy. The browser tells them for a page that is styled: before any change.
  for (const former of [status, percent, bar].flatMap((place) =>
    place.getAnimations({ subtree: true }),
  )) {
    former.cancel();
  }

  /** Gives an element its looks in each phase, and before the first one, which is -1. */
  const play = (element: Element, changeMs: number, looks: (phase: number) => Keyframe) => {
    const changes = begins.flatMap((begin, phase) => {
      const changed = Math.min(begin + changeMs, begins[phase + 1] ?? duration);
      return [
        { ...looks(phase - 1), offset: begin / duration },
        { ...looks(phase), offset: changed / duration },
      ];
    });
    element.animate([...changes, looks(phases.length - 1)], { duration, delay, fill: 'both' });
  };

  const replace = (place: Element, changeMs: number, texts: readonly string[]) => {
    const old = place.lastElementChild!;
    const next = texts.map((text) => {
      const element = document.createElement('span');
      element.textContent = text;
      return element;
    });
    place.replaceChildren(old, ...next);
    [old, ...next].forEach((element, index) => {
      play(element, changeMs, (phase) => ({ opacity: phase + 1 === index ? 1 : 0 }));
    });
  };

  replace(
    status,
    FADE_MS,
    phases.map(({ words }) => words),
  );
  replace(
    percent,
    0,
    phases.map(({ progress }) => `${progress}%`),
  );
  const before = Number(bar.getAttribute('aria-valuenow'));
  const side = opening.dir === 'rtl' ? 1 : -1;
  play(bar.firstElementChild!, GROWTH_MS, (phase) => ({
    translate: `${side * (100 - (phases[phase]?.progress ?? before))}%`,
    easing: GROWTH,
  }));
}
