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
  private toEnd: (() => void) | null = null;

  constructor() {
    makeAutoObservable<TimelineScroll, 'toEnd'>(this, { toEnd: false, savedPositions: false });
  }

  /** The end of the timeline is out of sight: a button leads there. The timeline says so. */
  get showScrollDown(): boolean {
    return model.room.isReadingOlder;
  }

  set showScrollDown(isOutOfSight: boolean) {
    model.room.isReadingOlder = isOutOfSight;
  }

  /** The timeline on screen says how to get to its end. Returns the function that takes it back. */
  attach(toEnd: () => void): () => void {
    this.toEnd = toEnd;
    return () => {
      if (this.toEnd === toEnd) this.toEnd = null;
    };
  }

  /** Shows the conversation from that line on. */
  jumpTo(conversationId: number, key: number): void {
    this.savedPositions.set(conversationId, { key, above: 0 });
    this.jumps += 1;
  }

  scrollToBottom(): void {
    this.toEnd?.();
    this.showScrollDown = false;
  }
}
