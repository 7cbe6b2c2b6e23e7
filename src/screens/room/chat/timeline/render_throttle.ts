import { flushSync } from 'react-dom';
import type { Timer } from '../../../../platform/clock';
import { platform } from '../../../../platform/platform';

/**
 * After drawing, the phone is left free for three times as long as the drawing took, so that the user
 * can type; at most for `MAX_PAUSE_MS`.
 */
const PAUSE_FACTOR = 3;
const MAX_PAUSE_MS = 250;

/**
 * Limits how often new lines are drawn, so that the user can type while many arrive, yet sees each
 * line soon. Lines are drawn in the task that received them: on a busy phone, a task of their own
 * would have to wait for the input of several letters.
 */
export class RenderThrottle {
  private isRequested = false;
  private isDrawing = false;
  /** Until this time, the phone is left free for other work. */
  private pausedUntil = 0;
  private pauseTimer: Timer | null = null;

  constructor(private readonly draw: () => void) {}

  /** Whether all requested lines are drawn. */
  get isIdle(): boolean {
    return !this.isRequested && !this.isDrawing;
  }

  /**
   * Draws in the current task. During the pause after a drawing, it waits, and then draws everything
   * that has arrived at once.
   */
  drawSoon(): void {
    this.isRequested = true;
    // Limited, since the phone's clock may have been set back.
    const remaining = Math.min(this.pausedUntil - platform.clock.now(), MAX_PAUSE_MS);
    // Even if the timer is due: on a busy phone, it may fire much later.
    if (remaining <= 0) queueMicrotask(() => this.drawRequested());
    else this.pauseTimer ??= platform.clock.after(remaining, () => this.drawRequested());
  }

  drawNow(): void {
    this.end();
    this.isDrawing = true;
    this.draw();
  }

  /** To be called once the lines are drawn. */
  onLinesDrawn(): void {
    this.isDrawing = false;
  }

  /** Cancels the requested drawing. */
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
