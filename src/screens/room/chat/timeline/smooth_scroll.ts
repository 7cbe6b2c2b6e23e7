const DURATION_MS = 180;

/**
 * Scrolls the view to its end in small steps. The browser's own smooth scrolling isn't used, because
 * on a busy phone, Chromium may finish it only after a later jump, which would move the view back.
 */
export class SmoothScroll {
  private frame: number | null = null;

  constructor(
    private readonly scroller: HTMLElement,
    private readonly onEnd: () => void,
  ) {}

  /**
   * Whether a smooth scroll is in progress. The scroll reaches the end even if lines grow or are
   * added in the meantime.
   */
  get isRunning(): boolean {
    return this.frame !== null;
  }

  begin(): void {
    this.end();
    const startTime = performance.now();
    let remaining = 1;
    const step = (now: number) => {
      const { scrollHeight, scrollTop, clientHeight } = this.scroller;
      const next = remainingDistance((now - startTime) / DURATION_MS);
      this.scroller.scrollTop += (scrollHeight - scrollTop - clientHeight) * (1 - next / remaining);
      remaining = next;
      if (remaining > 0) this.frame = requestAnimationFrame(step);
      else this.end();
    };
    this.frame = requestAnimationFrame(step);
  }

  end(): void {
    if (this.frame !== null) cancelAnimationFrame(this.frame);
    this.frame = null;
    this.onEnd();
  }
}

/** The remaining fraction of the distance after a fraction of the duration, with easing at both ends. */
function remainingDistance(time: number): number {
  if (time >= 1) return 0;
  return time < 0.5 ? 1 - 4 * Math.max(0, time) ** 3 : 4 * (1 - time) ** 3;
}
