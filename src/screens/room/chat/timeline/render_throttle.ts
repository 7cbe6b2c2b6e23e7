import { flushSync } from 'react-dom';
import type { Timer } from '../../../../platform/clock';
import { platform } from '../../../../platform/platform';

/** Who writes on a slow phone gets thrice the time that drawing the lines took, up to so much. */
const PAUSE_FACTOR = 3;
const MAX_PAUSE_MS = 250;

/**
 * Sees to it that in a rush of lines the user can write, and yet reads each line soon. Lines are drawn
 * in the task that brings them: on a busy phone one of their own would wait behind several letters.
 */
export class RenderThrottle {
  private isRequested = false;
  private isDrawing = false;
  /** Until then the phone is free for other work. */
  private pausedUntil = 0;
  private pauseTimer: Timer | null = null;

  constructor(private readonly draw: () => void) {}

  /** All that was to be drawn is. */
  get isIdle(): boolean {
    return !this.isRequested && !this.isDrawing;
  }

  /** Draws unless it has just done so: then all that comes during the rest is drawn together. */
  drawSoon(): void {
    this.isRequested = true;
    // The phone's clock may have been set back since.
    const remaining = Math.min(this.pausedUntil - platform.clock.now(), MAX_PAUSE_MS);
    // Also where a timer is due: that may still be waiting for its turn.
    if (remaining <= 0) queueMicrotask(() => this.drawRequested());
    else this.pauseTimer ??= platform.clock.after(remaining, () => this.drawRequested());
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
    this.isRequested = false;
    this.pauseTimer?.cancel();
    this.pauseTimer = null;
  }

  private drawRequested(): void {
    if (!this.isRequested) return;
    const startedAt = platform.clock.now();
    flushSync(() => this.drawNow());
    const now = platform.clock.now();
    this.pausedUntil = now + Math.min(PAUSE_FACTOR * (now - startedAt), MAX_PAUSE_MS);
  }
}
