import { platform } from '../../../../platform/platform';
import { personalSettings } from '../../../../settings/personal_settings';
import { NEAR_END } from '../../../../ui/focus_management';
import type { ScrollPosition, TimelineScroll } from '../../timeline_scroll';
import {
  type DrawnLines,
  highestView,
  type LineRange,
  linesOf,
  newestLines,
  rangeFrom,
  rangeOf,
  withNewer,
  withOlder,
} from './line_range';
import { RenderThrottle } from './render_throttle';
import type { ScrollAnchor } from './scroll_anchor';
import type { Line } from './shown_lines';

/** Within so many pixels nothing worth a button is out of sight. */
const END_TOLERANCE_PX = 24;
/** Lines that follow each other faster come into sight at once: slow phones cannot glide without end. */
const RUSH_MS = 600;

/**
 * Keeps the newest line in sight until the user turns to older ones, and then has those lines drawn
 * that the user comes to.
 */
export class AutoScroll {
  /** The end is, or shall be, in sight. */
  private isFollowing: boolean;
  private lastNewLineAt = 0;
  /** Where the view was last, be it by the user's move or by the timeline's own, and how high. */
  private lastView = { top: 0, screen: 0 };
  private readonly throttle: RenderThrottle;

  constructor(
    private readonly anchor: ScrollAnchor,
    private readonly timeline: TimelineScroll,
    private readonly all: () => readonly Line[],
    private drawn: DrawnLines,
    /** What is drawn for a reader of older lines; null where the newest ones are drawn. */
    private range: LineRange | null,
    draw: (lines: DrawnLines) => void,
  ) {
    this.throttle = new RenderThrottle(() => draw(this.linesToDraw()));
    this.isFollowing = range === null;
    timeline.showScrollDown = !this.isFollowing;
    if (this.isFollowing) anchor.scrollToEnd();
  }

  /** Lines came, went or changed. */
  changed(): void {
    if (this.shouldFollowEnd()) {
      this.range = null;
      // With a new line the view goes there.
      if (this.all().at(-1)?.key !== newestKey(this.drawn)) this.timeline.showScrollDown = false;
    } else {
      this.isFollowing = false;
      this.range ??= rangeOf(this.drawn.lines);
    }
    // What the user does not want to see changes nothing, and the lines on opening are drawn already.
    if (this.throttle.isIdle && hasSameLines(this.linesToDraw(), this.drawn)) return;
    this.redraw();
  }

  /** The lines are drawn. */
  redrawn(drawn: DrawnLines): void {
    // The user asked for the end when it was not drawn.
    const isJump = this.isFollowing && this.drawn.newer > 0 && drawn.newer === 0;
    const hasGrown = newestKey(drawn) !== newestKey(this.drawn);
    this.drawn = drawn;
    this.throttle.drawn();
    const isRush = hasGrown && this.noteNewLine();
    if (isJump || (isRush && this.shouldFollowEnd())) {
      this.anchor.jumpToEnd(drawn.older);
    } else {
      this.anchor.redrawn(drawn.older);
      if (!this.isFollowing) this.drawNearbyLines();
      else if (hasGrown) this.anchor.glideToEnd();
    }
    this.rememberView();
  }

  /** The keyboard came or went, or a line took another size. */
  resized(): void {
    if (this.isFollowing) {
      this.anchor.measure();
      this.anchor.keepEnd();
      this.rememberView();
      if (this.drawn.older > 0 && this.anchor.above < NEAR_END) this.throttle.drawNow();
    } else {
      this.anchor.resized();
      this.drawNearbyLines();
      this.rememberView();
    }
  }

  scrolled(): void {
    const { top, screen } = this.anchor;
    // What opens and closes around the view moves it too, before `resized` is called.
    const isUpwards = top < this.lastView.top && screen === this.lastView.screen;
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
    if (this.drawn.newer > 0) this.drawRange(rangeOf(linesOf(this.all(), null).lines));
    else this.anchor.glideToEnd();
  }

  /** A text has grown under the reader's eyes. It stays in its place, unless they follow and all fits from it to the end. */
  opened(text: Element): void {
    this.isFollowing &&= this.anchor.hasRoomFrom(text);
    if (this.isFollowing) this.anchor.scrollToEnd();
    else {
      this.range ??= rangeOf(this.drawn.lines);
      this.anchor.hold();
    }
  }

  /** Ends the work. Returns where the user was, null at the end. */
  end(): ScrollPosition | null {
    this.throttle.end();
    if (this.isFollowing) return null;
    const { index, above } = this.anchor.firstInSight();
    const line = this.drawn.lines[index];
    return line ? { key: line.key, above } : null;
  }

  private linesToDraw(): DrawnLines {
    if (this.range) return linesOf(this.all(), this.range);
    // The user goes so far up before they count as a reader of older lines.
    return newestLines(this.all(), this.drawn, this.lastView.screen + NEAR_END);
  }

  private rememberView(): void {
    const { top, screen } = this.anchor;
    this.lastView = { top, screen };
  }

  /** Lines come so fast that they can't glide. */
  private noteNewLine(): boolean {
    const now = platform.clock.now();
    const sinceLast = now - this.lastNewLineAt;
    this.lastNewLineAt = now;
    return sinceLast < RUSH_MS;
  }

  private shouldFollowEnd(): boolean {
    return this.isFollowing && personalSettings.autoScroll;
  }

  /** From here on the user reads what is drawn now; what was on its way there is not shown. */
  private stopFollowing(): void {
    this.isFollowing = false;
    this.anchor.stay();
    if (!this.range) this.drawRange(rangeOf(this.drawn.lines));
  }

  /** Draws more lines where the user comes near to the edge of what is drawn. */
  private drawNearbyLines(): void {
    const { drawn, anchor } = this;
    const isEndOutOfView = anchor.below > END_TOLERANCE_PX;
    const isEndDrawn = drawn.newer === 0;
    // New lines that are drawn next may still fit.
    if (isEndOutOfView || isEndDrawn) this.timeline.showScrollDown = isEndOutOfView;
    // Without a scroll: the lines below are gone, or a line that was opened has hardly grown.
    if (!isEndOutOfView && isEndDrawn) {
      this.isFollowing = true;
      this.anchor.keepEnd();
    }
    const height = highestView();
    const all = this.all();
    if (drawn.older > 0 && anchor.above < -height) {
      this.drawRange(rangeFrom(all, Math.floor(drawn.older * anchor.partOfSpace)));
    } else if (drawn.older > 0 && anchor.above < height) this.drawRange(withOlder(all, drawn));
    else if (drawn.newer > 0 && anchor.below < height) this.drawRange(withNewer(all, drawn));
  }

  private drawRange(range: LineRange): void {
    if (range.first === this.range?.first && range.last === this.range.last) return;
    this.range = range;
    this.redraw();
  }

  private redraw(): void {
    // Who reads older lines does not wait for them.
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
