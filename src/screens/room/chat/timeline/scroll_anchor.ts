import { SmoothScroll } from './smooth_scroll';

/** How high a line is that is not drawn, more or less. */
const ESTIMATED_LINE_HEIGHT = 50;

/**
 * Draws and takes away lines without moving those in sight: the space above them takes up the
 * difference. The browser alone knows how high lines are, so that a rush of them costs one layout.
 */
export class ScrollAnchor {
  private spacerHeight = 0;
  private listHeight = 0;
  /** How much of the view was empty before the lines that have just been drawn. */
  private emptyHeight = 0;
  /** Some lines, the first one in sight before others, and how far below the first drawn one they were. */
  private anchorLines: readonly { readonly line: Element; readonly top: number }[] = [];
  private readonly smoothScroll: SmoothScroll;

  constructor(
    private readonly scroller: HTMLElement,
    /** Stands above the drawn lines for the older ones. */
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
  get screen(): number {
    return this.scroller.clientHeight;
  }

  /** How far through the older lines the view is that shows only their space, from 0 to 1. */
  get partOfSpace(): number {
    return Math.min(1, this.top / this.spacerHeight);
  }

  /** The pixels of drawn lines above the edge; negative where the view shows empty space. */
  get above(): number {
    return this.top - this.spacerHeight;
  }

  /** The pixels of drawn lines below the edge. */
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
    const isNear = this.below <= this.screen;
    if (!isNear || matchMedia('(prefers-reduced-motion: reduce)').matches) this.scrollToEnd();
    else {
      this.smoothScroll.begin();
      // Few lines would leap up, since the space above them gives way at once.
      this.spacer.style.minHeight = `${emptyHeight}px`;
    }
  }

  /** The end stays in sight. A glide gets there by itself. */
  keepEnd(): void {
    if (!this.smoothScroll.isUnderWay) this.scrollToEnd();
  }

  /** The user wants to see what is in sight now, also where the space above few lines gives way. */
  stay(): void {
    const { scroller, spacer } = this;
    const { scrollTop } = scroller;
    const { offsetHeight } = spacer;
    this.smoothScroll.end();
    const lostHeight = offsetHeight - spacer.offsetHeight;
    if (lostHeight > 0) scroller.scrollTop = scrollTop - lostHeight;
  }

  /** Whether all fits into the view from that part of a line to the last one. */
  hasRoomFrom(part: Element): boolean {
    const { top } = part.getBoundingClientRect();
    return this.list.getBoundingClientRect().bottom - top <= this.screen;
  }

  /** What is in sight stays there though a line has grown: few would leap up, since the space above them gives way. */
  hold(): void {
    this.smoothScroll.end();
    this.spacer.style.minHeight = `${Math.max(0, this.screen - this.listHeight)}px`;
    this.measure();
  }

  /** Shows the end of other lines, wherever the last ones were. */
  jumpToEnd(older: number): void {
    this.setSpacerHeight(older * ESTIMATED_LINE_HEIGHT);
    this.scrollToEnd();
    this.measure();
  }

  /** Brings the first line to the edge, or so far above it. */
  begin(older: number, above: number): void {
    this.setSpacerHeight(older * ESTIMATED_LINE_HEIGHT);
    this.scroller.scrollTop = this.spacerHeight + above;
    this.measure();
  }

  /** Other lines are drawn; so many come before them. */
  redrawn(older: number): void {
    const { anchorLine, spacerHeight } = this;
    this.emptyHeight = Math.max(0, this.screen - this.listHeight);
    // With less below it than before, the view would move before the lines can be looked at.
    this.setSpacerHeight(spacerHeight + this.listHeight);
    const wantedSpacerHeight = anchorLine
      ? spacerHeight + anchorLine.top - this.topInList(anchorLine.line)
      : this.top - this.screen;
    const newHeight =
      older > 0 && wantedSpacerHeight > 0 ? wantedSpacerHeight : older * ESTIMATED_LINE_HEIGHT;
    const { top } = this;
    this.setSpacerHeight(newHeight);
    // Where the guesses about older lines end, the view moves along with the lines in it.
    if (!anchorLine) this.scroller.scrollTop = Math.max(top, newHeight);
    else if (Math.abs(newHeight - wantedSpacerHeight) >= 1)
      this.scroller.scrollTop = top + newHeight - wantedSpacerHeight;
    this.measure();
  }

  /** The lines took other sizes: the first one in sight stays where it was. */
  resized(): void {
    const { anchorLine } = this;
    if (anchorLine) this.scroller.scrollTop += this.topInList(anchorLine.line) - anchorLine.top;
    this.measure();
  }

  /** Remembers where the lines are now. */
  measure(): void {
    const { firstElementChild: first, lastElementChild: last, children } = this.list;
    const firstVisibleLine = children[this.firstInSight().index];
    this.listHeight = this.list.offsetHeight;
    this.anchorLines = [firstVisibleLine, firstVisibleLine?.nextElementSibling, last, first]
      .filter((line) => line != null)
      .map((line) => ({ line, top: this.topInList(line) }));
  }

  /** The first line in sight: its number among the drawn ones, and how much of it is above the edge. */
  firstInSight(): { readonly index: number; readonly above: number } {
    const edge = this.scroller.getBoundingClientRect().top;
    const lines = [...this.list.children];
    const index = lines.findIndex((line) => line.getBoundingClientRect().bottom > edge);
    return { index, above: edge - (lines[index]?.getBoundingClientRect().top ?? edge) };
  }

  /** The first of the marks that is still drawn. */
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
