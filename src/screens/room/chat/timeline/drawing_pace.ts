import { startTransition } from 'react';
import { flushSync } from 'react-dom';
import type { Timer } from '../../../../platform/clock';
import { platform } from '../../../../platform/platform';

/** What has waited so long for a pause in other work is drawn before anything else. */
const LATE_MS = 200;
/** Who writes on a slow phone gets thrice the time that drawing the lines took, up to so much. */
const REST_SHARE = 3;
const LONGEST_REST_MS = 250;

/** Sees to it that in a rush of lines the user can write, and yet reads each line soon. */
export class DrawingPace {
  private isDrawing = false;
  private begunAt = 0;
  /** When the first change came that the running drawing does not show. */
  private waitingSince: number | null = null;
  private late: Timer | null = null;
  /** Until then the phone is free for other work. */
  private restsUntil = 0;
  private rest: Timer | null = null;

  constructor(private readonly draw: () => void) {}

  /** All that was to be drawn is. */
  get isIdle(): boolean {
    return !this.isDrawing && this.waitingSince === null;
  }

  /** Draws in the pauses of other work. What comes meanwhile, or soon after, is drawn together. */
  drawSoon(): void {
    const now = platform.clock.now();
    this.waitingSince ??= now;
    this.late ??= platform.clock.after(this.waitingSince + LATE_MS - now, () =>
      // Not in a task of its own: on a busy phone that would wait behind every letter.
      flushSync(() => this.drawNow()),
    );
    if (this.isDrawing || this.rest) return;
    if (now < this.restsUntil) {
      this.rest = platform.clock.after(this.restsUntil - now, () => {
        this.rest = null;
        this.drawSoon();
      });
      return;
    }
    startTransition(() => this.begin());
  }

  drawNow(): void {
    this.end();
    this.begin();
  }

  /** To be called when it is drawn. */
  drawn(): void {
    const now = platform.clock.now();
    if (this.isDrawing) {
      this.restsUntil = now + Math.min(REST_SHARE * (now - this.begunAt), LONGEST_REST_MS);
    }
    this.isDrawing = false;
    this.end();
    if (this.waitingSince !== null) this.drawSoon();
  }

  /** Draws nothing more by itself. */
  end(): void {
    this.late?.cancel();
    this.late = null;
    this.rest?.cancel();
    this.rest = null;
  }

  private begin(): void {
    this.isDrawing = true;
    this.begunAt = platform.clock.now();
    this.waitingSince = null;
    this.draw();
  }
}
