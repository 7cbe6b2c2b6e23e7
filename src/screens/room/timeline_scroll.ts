import { makeAutoObservable } from 'mobx';
import { model } from '../../model/model';

/** Where the user left a timeline to which they may come back: its first line in sight. */
export interface ScrollPosition {
  readonly key: number;
  /** How much of that line was above the edge, in pixels. */
  readonly above: number;
}

/** What the room's frame and the timeline on screen tell each other about scrolling. */
export class TimelineScroll {
  /** The places of the timelines that are not on screen, by conversation. */
  readonly savedPositions = new Map<number, ScrollPosition>();
  /** Counted, since each makes the timeline on screen begin anew. */
  jumps = 0;
  private scrollToEnd: (() => void) | null = null;

  constructor() {
    makeAutoObservable<TimelineScroll, 'scrollToEnd'>(this, {
      scrollToEnd: false,
      savedPositions: false,
    });
  }

  /** The end of the timeline is out of sight: a button leads there. The timeline says so. */
  get showScrollDown(): boolean {
    return model.room.isReadingOlder;
  }

  set showScrollDown(isOutOfSight: boolean) {
    model.room.isReadingOlder = isOutOfSight;
  }

  /** The timeline on screen says how to get to its end. Returns the function that takes it back. */
  attach(scrollToEnd: () => void): () => void {
    this.scrollToEnd = scrollToEnd;
    return () => {
      if (this.scrollToEnd === scrollToEnd) this.scrollToEnd = null;
    };
  }

  /** Shows the conversation from that line on. */
  jumpTo(conversationId: number, key: number): void {
    this.savedPositions.set(conversationId, { key, above: 0 });
    this.jumps += 1;
  }

  scrollToBottom(): void {
    this.scrollToEnd?.();
    this.showScrollDown = false;
  }
}
