interface ShownPhase {
  /** In percent. */
  readonly progress: number;
  readonly text: string;
  readonly holdMs: number;
}

/** How long it takes to fade from one text to the next, and to extend the progress bar. */
const FADE_MS = 220;
const BAR_GROWTH_MS = 380;
const BAR_EASING = 'cubic-bezier(0.22, 0.8, 0.22, 1)';

/**
 * Animates the loading phases in sequence, after `delay` milliseconds and starting with the
 * progress bar's current value. The browser gets all animations at once, so that they run smoothly
 * while the page is busy loading. Updates from a script would be late, and would slow down the
 * loading.
 */
export function animatePhases(
  splash: HTMLElement,
  phases: readonly ShownPhase[],
  delay: number,
): void {
  const startTimes = phases.map((_, index) =>
    phases.slice(0, index).reduce((sum, { holdMs }) => sum + holdMs, 0),
  );
  const duration = startTimes.at(-1)! + BAR_GROWTH_MS;
  const [status, percent, bar] = ['.status', '.percent', '[role=progressbar]'].map(
    (selector) => splash.querySelector(selector)!,
  ) as [Element, Element, Element];
  // Cancels earlier animations, because two sets at once would keep the page busy. `getAnimations`
  // forces the browser to update the page's styles, so it is called before any change.
  for (const animation of [status, percent, bar].flatMap((element) =>
    element.getAnimations({ subtree: true }),
  )) {
    animation.cancel();
  }

  /** Animates an element from phase to phase. `keyframeOf(-1)` returns its state before the first phase. */
  const animate = (
    element: Element,
    transitionMs: number,
    keyframeOf: (phase: number) => Keyframe,
  ) => {
    const keyframes = startTimes.flatMap((startTime, phase) => {
      const transitionEnd = Math.min(startTime + transitionMs, startTimes[phase + 1] ?? duration);
      return [
        { ...keyframeOf(phase - 1), offset: startTime / duration },
        { ...keyframeOf(phase), offset: transitionEnd / duration },
      ];
    });
    element.animate([...keyframes, keyframeOf(phases.length - 1)], {
      duration,
      delay,
      fill: 'both',
    });
  };

  const crossfadeTexts = (container: Element, transitionMs: number, texts: readonly string[]) => {
    const current = container.lastElementChild!;
    const next = texts.map((text) => {
      const element = document.createElement('span');
      element.textContent = text;
      return element;
    });
    container.replaceChildren(current, ...next);
    [current, ...next].forEach((element, index) => {
      animate(element, transitionMs, (phase) => ({ opacity: phase + 1 === index ? 1 : 0 }));
    });
  };

  crossfadeTexts(
    status,
    FADE_MS,
    phases.map(({ text }) => text),
  );
  crossfadeTexts(
    percent,
    0,
    phases.map(({ progress }) => `${progress}%`),
  );
  const previousProgress = Number(bar.getAttribute('aria-valuenow'));
  const direction = splash.dir === 'rtl' ? 1 : -1;
  animate(bar.firstElementChild!, BAR_GROWTH_MS, (phase) => ({
    translate: `${direction * (100 - (phases[phase]?.progress ?? previousProgress))}%`,
    easing: BAR_EASING,
  }));
}
