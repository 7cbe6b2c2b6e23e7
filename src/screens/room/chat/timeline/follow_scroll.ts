import type { VirtualizerHandle } from 'virtua';
import type { Timer } from '../../../../platform/clock';
import { platform } from '../../../../platform/platform';
import { GeneralSetCtrl } from '../../../../settings/general_set_ctrl';
import type { TimelineScroll } from '../../timeline_scroll';

/** Who is this near to the end wants to see what comes, in pixels. */
const NEAR_END = 96;
/** Within so many pixels nothing worth a button is out of sight. */
const AT_END = 24;
/** A new line finds its size before it glides into sight. */
const SETTLE_MS = 150;
/** Lines that follow each other faster come into sight at once: slow phones cannot glide without end. */
const RUSH_MS = 300;

/** By these the user scrolls; all other scrolling is the timeline's own. */
const HANDS = ['touchmove', 'wheel', 'keydown', 'mousedown'];

/** Keeps the newest line in sight until the user turns to older ones. */
export class FollowScroll {
  private isInHand = false;
  private due: Timer | null = null;
  private lastGrowth = 0;

  constructor(
    private readonly list: VirtualizerHandle,
    private readonly scroller: HTMLElement,
    private readonly timeline: TimelineScroll,
    /** The end is, or shall be, in sight. */
    public isFollowing: boolean,
  ) {
    timeline.showScrollDown = !isFollowing;
    for (const type of HANDS) scroller.addEventListener(type, this.take, { passive: true });
  }

  /** Lines were added. */
  grew(): void {
    const now = platform.clock.now();
    const isRush = now - this.lastGrowth < RUSH_MS;
    this.lastGrowth = now;
    if (this.due) return;
    if (isRush) this.follow('instant');
    else {
      this.due = platform.clock.after(SETTLE_MS, () => {
        this.due = null;
        this.follow('smooth');
      });
    }
  }

  /** The keyboard came or went, or a line took another size. */
  resized(): void {
    if (this.isFollowing && !this.due) this.scrollToEnd('instant');
  }

  scrolled(): void {
    if (this.distanceToEnd() <= NEAR_END) this.isFollowing = true;
    else if (this.isInHand) this.isFollowing = false;
  }

  rested(): void {
    this.isInHand = false;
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
    for (const type of HANDS) this.scroller.removeEventListener(type, this.take);
  }

  private readonly take = () => {
    this.isInHand = true;
  };

  private follow(behavior: ScrollBehavior): void {
    if (this.isFollowing && GeneralSetCtrl.autoScrollEnabled()) this.scrollToEnd(behavior);
    else {
      this.isFollowing = false;
      this.timeline.showScrollDown = this.distanceToEnd() > AT_END;
    }
  }

  private scrollToEnd(behavior: ScrollBehavior): void {
    this.isInHand = false;
    this.scroller.scrollTo({ top: this.list.scrollSize, behavior });
  }

  private distanceToEnd(): number {
    const { scrollSize, scrollOffset, viewportSize } = this.list;
    return scrollSize - scrollOffset - viewportSize;
  }
}
