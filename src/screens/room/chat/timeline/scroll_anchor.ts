import { SmoothScroll } from './smooth_scroll';

/** The estimated height of a line that is not drawn, in pixels. */
const ESTIMATED_LINE_HEIGHT = 60;
/** In pixels: browsers round positions in the layout to multiples of it. */
const LAYOUT_UNIT = 1 / 64;

/**
 * Keeps the visible lines in place when other lines are drawn or removed, by changing the height of
 * a spacer above them. Only the browser knows how tall the lines are. They are measured together, so
 * that even many new lines cause only one layout.
 */
export class ScrollAnchor {
  private spacerHeight = 0;
  private listHeight = 0;
  /** How much of the view was empty before the last lines were drawn, in pixels. */
  private emptyHeight = 0;
  /**
   * Some of the drawn lines, with their measured distance from the top of the list. The first
   * visible line comes first.
   */
  private anchorLines: readonly { readonly line: Element; readonly top: number }[] = [];
  private readonly smoothScroll: SmoothScroll;

  constructor(
    private readonly scroller: HTMLElement,
    /** The element above the drawn lines, which takes up the space of the older ones. */
    private readonly spacer: HTMLElement,
    private readonly list: HTMLElement,
  ) {
    this.smoothScroll = new SmoothScroll(scroller, () => {
      spacer.style.minHeight = '';
      this.emptyHeight = 0;
    });
  }

  get top(): number {
    return this.scroller.scrollTop;
  }

  /** The height of the view. */
  get viewHeight(): number {
    return this.scroller.clientHeight;
  }

  /** How far the user has scrolled through the spacer, from 0 to 1, if the view shows nothing else. */
  get spacerProgress(): number {
    return Math.min(1, this.top / this.spacerHeight);
  }

  /** How many pixels of drawn lines are above the view; negative if the view shows part of the spacer. */
  get above(): number {
    return this.top - this.spacerHeight;
  }

  /** How many pixels of drawn lines are below the view. */
  get below(): number {
    const { scrollTop, scrollHeight, clientHeight } = this.scroller;
    return scrollHeight - scrollTop - clientHeight;
  }

  scrollToEnd(): void {
    this.smoothScroll.end();
    this.scroller.scrollTop = this.scroller.scrollHeight;
  }

  glideToEnd(): void {
    const { emptyHeight } = this;
    const isNear = this.below <= this.viewHeight;
    if (!isNear || matchMedia('(prefers-reduced-motion: reduce)').matches) this.scrollToEnd();
    else {
      this.smoothScroll.begin();
      // Keeps the spacer's height during the animation. If it shrank immediately and there were only
      // a few lines, they would jump up.
      this.spacer.style.minHeight = `${emptyHeight}px`;
    }
  }

  /** Keeps the end in view. Does nothing during a smooth scroll, which reaches the end anyway. */
  keepEnd(): void {
    if (!this.smoothScroll.isRunning) this.scrollToEnd();
  }

  /**
   * Stops a smooth scroll and keeps the visible lines in place, even if this makes the spacer above
   * them shrink.
   */
  stopScrolling(): void {
    const { scroller, spacer } = this;
    const { scrollTop } = scroller;
    const { offsetHeight } = spacer;
    this.smoothScroll.end();
    const lostHeight = offsetHeight - spacer.offsetHeight;
    if (lostHeight > 0) scroller.scrollTop = scrollTop - lostHeight;
  }

  /** Whether everything from this part of a line to the last line fits into the view. */
  hasSpaceFrom(part: Element): boolean {
    const { top } = part.getBoundingClientRect();
    return this.list.getBoundingClientRect().bottom - top <= this.viewHeight;
  }

  /**
   * Keeps the visible lines in place after one of them has grown. The spacer gets a minimum height.
   * Without it, the lines would jump up if there are only a few.
   */
  keepLinesInPlace(): void {
    this.smoothScroll.end();
    this.spacer.style.minHeight = `${Math.max(0, this.viewHeight - this.listHeight)}px`;
    this.measure();
  }

  /** Scrolls to the end of the lines that have just been drawn, regardless of the previous scroll position. */
  jumpToEnd(older: number): void {
    this.setSpacerHeight(older * ESTIMATED_LINE_HEIGHT);
    this.scrollToEnd();
    this.measure();
  }

  /** Scrolls the first drawn line to the top of the view, or `above` pixels beyond it. */
  begin(older: number, above: number): void {
    const top = toWholePixels(older * ESTIMATED_LINE_HEIGHT + above);
    this.setSpacerHeight(top - above);
    this.scroller.scrollTop = top;
    this.measure();
  }

  /** Called when different lines have been drawn. `older` is the number of lines before them. */
  onLinesDrawn(older: number): void {
    const { anchorLine, spacerHeight } = this;
    this.emptyHeight = Math.max(0, this.viewHeight - this.listHeight);
    // Makes the spacer taller for a moment. If there were less content than before, the browser
    // would scroll before the lines can be measured.
    this.setSpacerHeight(spacerHeight + this.listHeight);
    const wantedSpacerHeight = anchorLine
      ? spacerHeight + anchorLine.top - this.topInList(anchorLine.line)
      : this.top - this.viewHeight;
    const isPossible = older > 0 && wantedSpacerHeight > 0;
    const difference = isPossible
      ? 0
      : toWholePixels(older * ESTIMATED_LINE_HEIGHT - wantedSpacerHeight);
    const newHeight = Math.max(0, wantedSpacerHeight + difference);
    const { top } = this;
    this.setSpacerHeight(newHeight);
    // The spacer's height is only an estimate. If it can't make up for the whole difference, the
    // view is scrolled together with its lines.
    if (!anchorLine) this.scroller.scrollTop = Math.max(top, newHeight);
    else if (difference !== 0) this.scroller.scrollTop = top + difference;
    this.measure();
  }

  /** Called when lines have changed in size. Keeps the first visible line in place. */
  onResized(): void {
    const { anchorLine } = this;
    if (anchorLine) this.scroller.scrollTop += this.topInList(anchorLine.line) - anchorLine.top;
    this.measure();
  }

  /** Measures the current positions of the lines. */
  measure(): void {
    const { firstElementChild: first, lastElementChild: last, children } = this.list;
    const firstVisibleLine = children[this.findFirstVisibleLine().index];
    this.listHeight = this.list.offsetHeight;
    this.anchorLines = [firstVisibleLine, firstVisibleLine?.nextElementSibling, last, first]
      .filter((line) => line != null)
      .map((line) => ({ line, top: this.topInList(line) }));
  }

  /**
   * Returns the first visible line's index among the drawn lines, and how many pixels of the line
   * are above the view.
   */
  findFirstVisibleLine(): { readonly index: number; readonly above: number } {
    const edge = this.scroller.getBoundingClientRect().top;
    const lines = [...this.list.children];
    const index = lines.findIndex((line) => line.getBoundingClientRect().bottom > edge);
    return { index, above: edge - (lines[index]?.getBoundingClientRect().top ?? edge) };
  }

  /** The first measured line that is still drawn. */
  private get anchorLine() {
    return this.anchorLines.find(({ line }) => line.isConnected);
  }

  private topInList(line: Element): number {
    return line.getBoundingClientRect().top - this.list.getBoundingClientRect().top;
  }

  private setSpacerHeight(height: number): void {
    this.spacerHeight = height;
    this.spacer.style.height = `${height}px`;
  }
}

/**
 * Rounds a distance up, for scrolling by it: browsers round scroll positions to whole pixels, which
 * would move the lines by the rest.
 */
function toWholePixels(distance: number): number {
  return Math.ceil(distance - LAYOUT_UNIT);
}
