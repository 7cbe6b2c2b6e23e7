import { flushSync } from 'react-dom';
import type { Timer } from '../../../../platform/clock';
import { platform } from '../../../../platform/platform';

/** Who writes on a slow phone gets thrice the time that drawing the lines took, up to so much. */
const REST_SHARE = 3;
const LONGEST_REST_MS = 250;

/**
 * Sees to it that in a rush of lines the user can write, and yet reads each line soon. Lines are drawn
 * in the task that brings them: on a busy phone one of their own would wait behind several letters.
 */
export class RenderThrottle {
  private isWanted = false;
  private isDrawing = false;
  /** Until then the phone is free for other work. */
  private restsUntil = 0;
  private rest: Timer | null = null;

  constructor(private readonly draw: () => void) {}

  /** All that was to be drawn is. */
  get isIdle(): boolean {
    return !this.isWanted && !this.isDrawing;
  }

  /** Draws unless it has just done so: then all that comes during the rest is drawn together. */
  drawSoon(): void {
    this.isWanted = true;
    // The phone's clock may have been set back since.
    const left = Math.min(this.restsUntil - platform.clock.now(), LONGEST_REST_MS);
    // Also where a timer is due: that may still be waiting for its turn.
    if (left <= 0) queueMicrotask(() => this.drawWanted());
    else this.rest ??= platform.clock.after(left, () => this.drawWanted());
  }

  drawNow(): void {
    this.end();
    this.isDrawing = true;
    this.draw();
  }

  /** To be called when it is drawn. */
  drawn(): void {
    this.isDrawing = false;
  }

  /** Draws nothing more by itself. */
  end(): void {
    this.isWanted = false;
    this.rest?.cancel();
    this.rest = null;
  }

  private drawWanted(): void {
    if (!this.isWanted) return;
    const begun = platform.clock.now();
    flushSync(() => this.drawNow());
    const now = platform.clock.now();
    this.restsUntil = now + Math.min(REST_SHARE * (now - begun), LONGEST_REST_MS);
  }
}
