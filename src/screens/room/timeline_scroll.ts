import { makeAutoObservable } from 'mobx';

/** What the room's frame and the timeline on screen tell each other about scrolling. */
export class TimelineScroll {
  /** The end of the timeline is out of sight: a button leads there. The timeline says so. */
  showScrollDown = false;
  private toEnd: (() => void) | null = null;

  constructor() {
    makeAutoObservable<TimelineScroll, 'toEnd'>(this, { toEnd: false });
  }

  /** The timeline on screen says how to get to its end. Returns the function that takes it back. */
  attach(toEnd: () => void): () => void {
    this.toEnd = toEnd;
    return () => {
      if (this.toEnd !== toEnd) return;
      this.toEnd = null;
      this.showScrollDown = false;
    };
  }

  scrollToBottom(): void {
    this.toEnd?.();
    this.showScrollDown = false;
  }
}
