import type { VirtualizerHandle } from 'virtua';
import type { Timer } from '../../../../platform/clock';
import { platform } from '../../../../platform/platform';
import { GeneralSetCtrl } from '../../../../settings/general_set_ctrl';
import type { TimelineScroll } from '../../timeline_scroll';

/** Who is this near to the end wants to see what comes, in pixels. */
const NEAR_END = 96;
/** Within so many pixels nothing worth a button is out of sight. */
const AT_END = 24;
/** New lines are joined and given time to find their size. */
const SETTLE_MS = 150;

/** Keeps the newest line in sight until the user turns to older ones. */
export class FollowScroll {
  private lastOffset = 0;
  private due: Timer | null = null;

  constructor(
    private readonly list: VirtualizerHandle,
    private readonly scroller: HTMLElement,
    private readonly timeline: TimelineScroll,
    /** The end is, or shall be, in sight. */
    public isFollowing: boolean,
  ) {
    timeline.showScrollDown = !isFollowing;
  }

  /** Lines were added. */
  grew(): void {
    this.due ??= platform.clock.after(SETTLE_MS, () => {
      this.due = null;
      if (this.isFollowing && GeneralSetCtrl.autoScrollEnabled()) this.glideToEnd();
      else {
        this.isFollowing = false;
        this.timeline.showScrollDown = this.distanceToEnd() > AT_END;
      }
    });
  }

  /** The keyboard came or went, or a line took another size. */
  resized(): void {
    if (this.isFollowing && !this.due) this.scrollToEnd('instant');
  }

  scrolled(): void {
    const { scrollOffset } = this.list;
    if (this.distanceToEnd() <= NEAR_END) this.isFollowing = true;
    // Only the user scrolls back.
    else if (scrollOffset < this.lastOffset) this.isFollowing = false;
    this.lastOffset = scrollOffset;
  }

  rested(): void {
    if (!this.due) this.timeline.showScrollDown = this.distanceToEnd() > AT_END;
  }

  glideToEnd(): void {
    this.isFollowing = true;
    this.timeline.showScrollDown = false;
    const isNear = this.distanceToEnd() <= this.list.viewportSize;
    this.scrollToEnd(isNear ? 'smooth' : 'instant');
  }

  end(): void {
    this.due?.cancel();
  }

  private scrollToEnd(behavior: ScrollBehavior): void {
    this.scroller.scrollTo({ top: this.list.scrollSize, behavior });
  }

  private distanceToEnd(): number {
    const { scrollSize, scrollOffset, viewportSize } = this.list;
    return scrollSize - scrollOffset - viewportSize;
  }
}
