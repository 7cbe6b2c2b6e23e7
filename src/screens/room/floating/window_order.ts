import { makeAutoObservable } from 'mobx';

/**
 * Which of the room's windows shows its whole content. The others are folded into a bar, so that a
 * small screen keeps its place for the conversation.
 */
export class WindowOrder {
  /** The newest is the last one. */
  private unfolded: readonly string[] = [];

  constructor() {
    makeAutoObservable(this);
  }

  isUnfolded(name: string): boolean {
    return this.unfolded.at(-1) === name;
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
