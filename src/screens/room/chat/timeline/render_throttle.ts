import { flushSync } from 'react-dom';
import type { Timer } from '../../../../platform/clock';
import { platform } from '../../../../platform/platform';

/**
 * After drawing lines, the app draws no more for three times as long as this took, so that the phone
 * can handle the user's typing. The pause is never longer than `MAX_PAUSE_MS`.
 */
const PAUSE_FACTOR = 3;
const MAX_PAUSE_MS = 250;

/**
 * Limits how often new lines are drawn, so that the user can type while many arrive, yet sees each
 * line soon. Lines are drawn in the task that received them, because on a busy phone, a separate
 * task would have to wait until several keystrokes have been handled.
 */
export class RenderThrottle {
  private isRequested = false;
  private isDrawing = false;
  /** No lines are drawn before this time, to leave the phone free for other work. */
  private pausedUntil = 0;
  private pauseTimer: Timer | null = null;

  constructor(private readonly draw: () => void) {}

  /** Whether all requested lines have been drawn. */
  get isIdle(): boolean {
    return !this.isRequested && !this.isDrawing;
  }

  /**
   * Draws at the end of the current task. If drawing is paused, waits for the end of the pause, and
   * then draws all lines that have arrived together.
   */
  drawSoon(): void {
    this.isRequested = true;
    // Limited, in case the phone's clock has been set back.
    const remaining = Math.min(this.pausedUntil - platform.clock.now(), MAX_PAUSE_MS);
    // Doesn't wait for the timer, even if it is due: on a busy phone, it may fire much later.
    if (remaining <= 0) queueMicrotask(() => this.drawRequested());
    else this.pauseTimer ??= platform.clock.after(remaining, () => this.drawRequested());
  }

  drawNow(): void {
    this.end();
    this.isDrawing = true;
    this.draw();
  }

  /** Called when the lines have been drawn. */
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
