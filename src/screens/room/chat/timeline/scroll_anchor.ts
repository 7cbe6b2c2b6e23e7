import { SmoothScroll } from './smooth_scroll';

/** How high a line is that is not drawn, more or less. */
const USUAL_HEIGHT = 50;

/**
 * Draws and takes away lines without moving those in sight: the space above them takes up the
 * difference. The browser alone knows how high lines are, so that a rush of them costs one layout.
 */
export class ScrollAnchor {
  private spaceHeight = 0;
  private listHeight = 0;
  /** How much of the view was empty before the lines that have just been drawn. */
  private free = 0;
  /** Some lines, the first one in sight before others, and how far below the first drawn one they were. */
  private marks: readonly { readonly line: Element; readonly top: number }[] = [];
  private readonly smoothScroll: SmoothScroll;

  constructor(
    private readonly scroller: HTMLElement,
    /** Stands above the drawn lines for the older ones. */
    private readonly space: HTMLElement,
    private readonly list: HTMLElement,
  ) {
    this.smoothScroll = new SmoothScroll(scroller, () => {
      space.style.minHeight = '';
      this.free = 0;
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
    return Math.min(1, this.top / this.spaceHeight);
  }

  /** The pixels of drawn lines above the edge; negative where the view shows empty space. */
  get above(): number {
    return this.top - this.spaceHeight;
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
    const { free } = this;
    const isNear = this.below <= this.screen;
    if (!isNear || matchMedia('(prefers-reduced-motion: reduce)').matches) this.scrollToEnd();
    else {
      this.smoothScroll.begin();
      // Few lines would leap up, since the space above them gives way at once.
      this.space.style.minHeight = `${free}px`;
    }
  }

  /** The end stays in sight. A glide gets there by itself. */
  keepEnd(): void {
    if (!this.smoothScroll.isUnderWay) this.scrollToEnd();
  }

  /** The user wants to see what is in sight now, also where the space above few lines gives way. */
  stay(): void {
    const { scroller, space } = this;
    const { scrollTop } = scroller;
    const { offsetHeight } = space;
    this.smoothScroll.end();
    const lost = offsetHeight - space.offsetHeight;
    if (lost > 0) scroller.scrollTop = scrollTop - lost;
  }

  /** Whether all fits into the view from that part of a line to the last one. */
  hasRoomFrom(part: Element): boolean {
    const { top } = part.getBoundingClientRect();
    return this.list.getBoundingClientRect().bottom - top <= this.screen;
  }

  /** What is in sight stays there though a line has grown: few would leap up, since the space above them gives way. */
  hold(): void {
    this.smoothScroll.end();
    this.space.style.minHeight = `${Math.max(0, this.screen - this.listHeight)}px`;
    this.measure();
  }

  /** Shows the end of other lines, wherever the last ones were. */
  jumpToEnd(older: number): void {
    this.setSpace(older * USUAL_HEIGHT);
    this.scrollToEnd();
    this.measure();
  }

  /** Brings the first line to the edge, or so far above it. */
  begin(older: number, above: number): void {
    this.setSpace(older * USUAL_HEIGHT);
    this.scroller.scrollTop = this.spaceHeight + above;
    this.measure();
  }

  /** Other lines are drawn; so many come before them. */
  redrawn(older: number): void {
    const { mark, spaceHeight } = this;
    this.free = Math.max(0, this.screen - this.listHeight);
    // With less below it than before, the view would move before the lines can be looked at.
    this.setSpace(spaceHeight + this.listHeight);
    const wanted = mark ? spaceHeight + mark.top - this.topOf(mark.line) : this.top - this.screen;
    const space = older > 0 && wanted > 0 ? wanted : older * USUAL_HEIGHT;
    const { top } = this;
    this.setSpace(space);
    // Where the guesses about older lines end, the view moves along with the lines in it.
    if (!mark) this.scroller.scrollTop = Math.max(top, space);
    else if (Math.abs(space - wanted) >= 1) this.scroller.scrollTop = top + space - wanted;
    this.measure();
  }

  /** The lines took other sizes: the first one in sight stays where it was. */
  resized(): void {
    const { mark } = this;
    if (mark) this.scroller.scrollTop += this.topOf(mark.line) - mark.top;
    this.measure();
  }

  /** Remembers where the lines are now. */
  measure(): void {
    const { firstElementChild: first, lastElementChild: last, children } = this.list;
    const seen = children[this.firstInSight().index];
    this.listHeight = this.list.offsetHeight;
    this.marks = [seen, seen?.nextElementSibling, last, first]
      .filter((line) => line != null)
      .map((line) => ({ line, top: this.topOf(line) }));
  }

  /** The first line in sight: its number among the drawn ones, and how much of it is above the edge. */
  firstInSight(): { readonly index: number; readonly above: number } {
    const edge = this.scroller.getBoundingClientRect().top;
    const lines = [...this.list.children];
    const index = lines.findIndex((line) => line.getBoundingClientRect().bottom > edge);
    return { index, above: edge - (lines[index]?.getBoundingClientRect().top ?? edge) };
  }

  /** The first of the marks that is still drawn. */
  private get mark() {
    return this.marks.find(({ line }) => line.isConnected);
  }

  private topOf(line: Element): number {
    return line.getBoundingClientRect().top - this.list.getBoundingClientRect().top;
  }

  private setSpace(height: number): void {
    this.spaceHeight = height;
    this.space.style.height = `${height}px`;
  }
}
