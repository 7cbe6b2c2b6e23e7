import { platform } from '../../../../platform/platform';
import { personalSettings } from '../../../../settings/personal_settings';
import { NEAR_END } from '../../../../ui/focus_management';
import type { ScrollPosition, TimelineScroll } from '../../timeline_scroll';
import type { Line } from './line_filter';
import {
  type DrawnLines,
  type LineRange,
  linesInRange,
  maxViewHeight,
  newestLines,
  rangeFrom,
  rangeOf,
  withNewer,
  withOlder,
} from './line_range';
import { RenderThrottle } from './render_throttle';
import type { ScrollAnchor } from './scroll_anchor';

/** Within this distance from the end, the button that scrolls to the end is hidden. */
const END_TOLERANCE_PX = 24;
/**
 * If new lines arrive at shorter intervals, they are shown without an animation, because slow phones
 * can't scroll smoothly all the time.
 */
const RUSH_MS = 600;

/**
 * Keeps the newest line in view until the user scrolls up. After that, draws the lines to which the
 * user scrolls.
 */
export class AutoScroll {
  /** Whether the view follows the newest lines. */
  private isFollowing: boolean;
  private lastNewLineAt = 0;
  /**
   * The last scroll position and height of the view, no matter whether the user or the timeline has
   * scrolled it.
   */
  private lastView = { top: 0, height: 0 };
  private readonly throttle: RenderThrottle;

  constructor(
    private readonly anchor: ScrollAnchor,
    private readonly timeline: TimelineScroll,
    private readonly getLines: () => readonly Line[],
    private drawn: DrawnLines,
    /** The range of lines that are drawn while the user reads older ones; null if the newest lines are drawn. */
    private range: LineRange | null,
    draw: (lines: DrawnLines) => void,
  ) {
    this.throttle = new RenderThrottle(() => draw(this.linesToDraw()));
    this.isFollowing = range === null;
    timeline.showScrollDown = !this.isFollowing;
    if (this.isFollowing) anchor.scrollToEnd();
  }

  /** Called when lines have been added, removed or changed. */
  onLinesChanged(): void {
    if (this.shouldFollowEnd()) {
      this.range = null;
      // The view will scroll to the new line, so the button that scrolls to the end isn't needed.
      if (this.getLines().at(-1)?.key !== newestKey(this.drawn))
        this.timeline.showScrollDown = false;
    } else {
      this.isFollowing = false;
      this.range ??= rangeOf(this.drawn.lines);
    }
    // There is nothing to draw if only hidden lines have changed, or if the timeline has just opened
    // with these lines.
    if (this.throttle.isIdle && hasSameLines(this.linesToDraw(), this.drawn)) return;
    this.redraw();
  }

  /** Called when the lines have been drawn. */
  onLinesDrawn(drawn: DrawnLines): void {
    // The user has tapped the button that scrolls to the end, or sent a message, while the newest
    // lines were not drawn.
    const isJump = this.isFollowing && this.drawn.newer > 0 && drawn.newer === 0;
    const hasGrown = newestKey(drawn) !== newestKey(this.drawn);
    this.drawn = drawn;
    this.throttle.onLinesDrawn();
    const isRush = hasGrown && this.noteNewLine();
    if (isJump || (isRush && this.shouldFollowEnd())) {
      this.anchor.jumpToEnd(drawn.older);
    } else {
      this.anchor.onLinesDrawn(drawn.older);
      if (!this.isFollowing) this.drawNearbyLines();
      else if (hasGrown) this.anchor.glideToEnd();
    }
    this.rememberView();
  }

  /** Called when the view or a line has changed in size, for example because the keyboard has opened. */
  onResized(): void {
    if (this.isFollowing) {
      this.anchor.measure();
      this.anchor.keepEnd();
      this.rememberView();
      if (this.drawn.older > 0 && this.anchor.above < NEAR_END) this.throttle.drawNow();
    } else {
      this.anchor.onResized();
      this.drawNearbyLines();
      this.rememberView();
    }
  }

  onScrolled(): void {
    const { top, viewHeight } = this.anchor;
    // If something opens or closes next to the view, the view also scrolls, and this happens before
    // `onResized` is called. So the user has scrolled only if the height is unchanged.
    const isUpwards = top < this.lastView.top && viewHeight === this.lastView.height;
    this.rememberView();
    const distance = this.distanceToEnd();
    if (distance <= END_TOLERANCE_PX) this.timeline.showScrollDown = false;
    else if (isUpwards) this.timeline.showScrollDown = true;
    if (distance <= NEAR_END) this.isFollowing = true;
    else if (isUpwards && this.isFollowing) this.stopFollowing();
    if (this.isFollowing) return;
    this.anchor.measure();
    this.drawNearbyLines();
  }

  glideToEnd(): void {
    this.isFollowing = true;
    this.timeline.showScrollDown = false;
    if (this.drawn.newer > 0) this.drawRange(rangeOf(linesInRange(this.getLines(), null).lines));
    else this.anchor.glideToEnd();
  }

  /**
   * Called when the user has unfolded a text. The text stays in place, unless the view follows the
   * newest lines and everything from the text to the last line fits into the view.
   */
  onTextUnfolded(text: Element): void {
    this.isFollowing &&= this.anchor.hasSpaceFrom(text);
    if (this.isFollowing) this.anchor.scrollToEnd();
    else {
      this.range ??= rangeOf(this.drawn.lines);
      this.anchor.keepLinesInPlace();
    }
  }

  /** Stops drawing. Returns the user's scroll position, or null if they are at the end of the timeline. */
  end(): ScrollPosition | null {
    this.throttle.end();
    if (this.isFollowing) return null;
    const { index, above } = this.anchor.findFirstVisibleLine();
    const line = this.drawn.lines[index];
    return line ? { key: line.key, above } : null;
  }

  private linesToDraw(): DrawnLines {
    if (this.range) return linesInRange(this.getLines(), this.range);
    // Draws enough lines to fill the view, plus the distance that the user can scroll up before the
    // view stops following the newest lines.
    return newestLines(this.getLines(), this.drawn, this.lastView.height + NEAR_END);
  }

  private rememberView(): void {
    const { top, viewHeight } = this.anchor;
    this.lastView = { top, height: viewHeight };
  }

  /** Records the time of a new line. Returns whether lines are arriving too fast for smooth scrolling. */
  private noteNewLine(): boolean {
    const now = platform.clock.now();
    const sinceLast = now - this.lastNewLineAt;
    this.lastNewLineAt = now;
    return sinceLast < RUSH_MS;
  }

  private shouldFollowEnd(): boolean {
    return this.isFollowing && personalSettings.autoScroll;
  }

  /**
   * Keeps the lines that are drawn now, which the user is reading. New lines that were about to be
   * drawn are left out.
   */
  private stopFollowing(): void {
    this.isFollowing = false;
    this.anchor.stopScrolling();
    if (!this.range) this.drawRange(rangeOf(this.drawn.lines));
  }

  /** Draws more lines if the view gets close to the first or last drawn line. */
  private drawNearbyLines(): void {
    const { drawn, anchor } = this;
    const isEndOutOfView = anchor.below > END_TOLERANCE_PX;
    const isEndDrawn = drawn.newer === 0;
    // Otherwise it isn't known yet whether the end is out of view, because the newer lines may still
    // fit into the view once they are drawn.
    if (isEndOutOfView || isEndDrawn) this.timeline.showScrollDown = isEndOutOfView;
    // The end has come into view without scrolling, because the lines below were removed or an
    // unfolded text has hardly grown.
    if (!isEndOutOfView && isEndDrawn) {
      this.isFollowing = true;
      this.anchor.keepEnd();
    }
    const height = maxViewHeight();
    const allLines = this.getLines();
    if (drawn.older > 0 && anchor.above < -height) {
      this.drawRange(rangeFrom(allLines, Math.floor(drawn.older * anchor.spacerProgress)));
    } else if (drawn.older > 0 && anchor.above < height) this.drawRange(withOlder(allLines, drawn));
    else if (drawn.newer > 0 && anchor.below < height) this.drawRange(withNewer(allLines, drawn));
  }

  private drawRange(range: LineRange): void {
    if (range.first === this.range?.first && range.last === this.range.last) return;
    this.range = range;
    this.redraw();
  }

  private redraw(): void {
    // Users who scroll through older lines shouldn't have to wait for them.
    if (this.range) this.throttle.drawNow();
    else this.throttle.drawSoon();
  }

  private distanceToEnd(): number {
    return this.drawn.newer > 0 ? Number.POSITIVE_INFINITY : this.anchor.below;
  }
}

function newestKey({ lines }: DrawnLines): number | undefined {
  return lines.at(-1)?.key;
}

function hasSameLines(one: DrawnLines, other: DrawnLines): boolean {
  return (
    one.older === other.older &&
    one.newer === other.newer &&
    one.lines.length === other.lines.length &&
    one.lines.every((line, index) => line === other.lines[index])
  );
}
