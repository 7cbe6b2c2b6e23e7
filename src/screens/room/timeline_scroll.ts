import { makeAutoObservable } from 'mobx';
import { model } from '../../model/model';

/** The first visible line of a timeline that the user has left, to which they may return. */
export interface ScrollPosition {
  readonly key: number;
  /** How much of that line was above the view, in pixels. */
  readonly above: number;
}

/** Connects the timeline on screen with the room's other components, for scrolling. */
export class TimelineScroll {
  /** The scroll positions of the timelines that are not on screen, by conversation id. */
  readonly savedPositions = new Map<number, ScrollPosition>();
  /** The number of jumps to a line. Each one remounts the timeline on screen, which then starts at that line. */
  jumps = 0;
  private scrollToEnd: (() => void) | null = null;

  constructor() {
    makeAutoObservable<TimelineScroll, 'scrollToEnd'>(this, {
      scrollToEnd: false,
      savedPositions: false,
    });
  }

  /** Whether the end of the timeline is out of view, so that a button leads there. Set by the timeline. */
  get showScrollDown(): boolean {
    return model.room.isReadingOlder;
  }

  set showScrollDown(isEndHidden: boolean) {
    model.room.isReadingOlder = isEndHidden;
  }

  /** Registers how the timeline on screen scrolls to its end. Returns the function that removes it again. */
  attach(scrollToEnd: () => void): () => void {
    this.scrollToEnd = scrollToEnd;
    return () => {
      if (this.scrollToEnd === scrollToEnd) this.scrollToEnd = null;
    };
  }

  /** Shows the conversation from the line with this key on. */
  jumpTo(conversationId: number, key: number): void {
    this.savedPositions.set(conversationId, { key, above: 0 });
    this.jumps += 1;
  }

  scrollToBottom(): void {
    this.scrollToEnd?.();
    this.showScrollDown = false;
  }
}
