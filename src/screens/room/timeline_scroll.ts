import { makeAutoObservable } from 'mobx';
import { model } from '../../model/model';

/** The first visible line when the user left a timeline. It is shown again when they return. */
export interface ScrollPosition {
  readonly key: number;
  /** How much of that line was above the view, in pixels. */
  readonly above: number;
}

/** Lets the room's other components scroll the timeline that is on screen. */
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

  /**
   * Whether the end of the timeline is out of view, so that a button for scrolling there is shown.
   * Set by the timeline.
   */
  get showScrollDown(): boolean {
    return model.room.isReadingOlder;
  }

  set showScrollDown(isEndHidden: boolean) {
    model.room.isReadingOlder = isEndHidden;
  }

  /**
   * Registers the function that scrolls the timeline on screen to its end. Returns a function that
   * unregisters it.
   */
  attach(scrollToEnd: () => void): () => void {
    this.scrollToEnd = scrollToEnd;
    return () => {
      if (this.scrollToEnd === scrollToEnd) this.scrollToEnd = null;
    };
  }

  /** Shows the conversation starting at the line with this key. */
  jumpTo(conversationId: number, key: number): void {
    this.savedPositions.set(conversationId, { key, above: 0 });
    this.jumps += 1;
  }

  scrollToBottom(): void {
    this.scrollToEnd?.();
    this.showScrollDown = false;
  }
}
