const DURATION_MS = 180;

/**
 * Brings the view to its end by small steps. The browser's own smooth scrolls would not do: on a busy
 * phone Chromium may end one after a later jump, and so puts the view back.
 */
export class SmoothScroll {
  private frame: number | null = null;

  constructor(
    private readonly scroller: HTMLElement,
    private readonly onEnd: () => void,
  ) {}

  /** It gets to the end by itself, also to that of lines which grow or come meanwhile. */
  get isUnderWay(): boolean {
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

/** The part of the way that is left after that part of the time: slow, fast and slow again. */
function remainingDistance(time: number): number {
  if (time >= 1) return 0;
  return time < 0.5 ? 1 - 4 * Math.max(0, time) ** 3 : 4 * (1 - time) ** 3;
}
