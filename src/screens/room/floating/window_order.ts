import { makeAutoObservable } from 'mobx';

/** Beside an open window some lines of the conversation can still be read, in pixels. */
const ROOMY = 440;

/**
 * Which of the room's windows shows its whole content. The others are folded into a bar, so that a
 * small screen keeps its place for the conversation. While there is little height, as with the
 * keyboard open, all of them are.
 */
export class WindowOrder {
  /** The newest is the last one. */
  private unfolded: readonly string[] = [];
  /** Of the place that windows and conversation share, in pixels. */
  height = ROOMY;

  constructor() {
    makeAutoObservable(this);
  }

  setHeight(height: number): void {
    this.height = height;
  }

  /** There is the height for an open window and the conversation. */
  get isRoomy(): boolean {
    return this.height >= ROOMY;
  }

  isUnfolded(name: string): boolean {
    return this.isRoomy && this.unfolded.at(-1) === name;
  }

  unfold(name: string): void {
    this.unfolded = [...this.unfolded.filter((other) => other !== name), name];
  }

  /** No other one unfolds in its place: the user wants room. */
  fold(): void {
    this.unfolded = [];
  }

  /** The window is gone; the one before it shows again. */
  forget(name: string): void {
    this.unfolded = this.unfolded.filter((other) => other !== name);
  }
}
