import { makeAutoObservable } from 'mobx';

/** So high, in pixels, that panels can be dragged about over the conversation. */
const MIN_DRAG_HEIGHT = 440;
/** A window with a low picture, the panel of the own mic, and some lines of the conversation. */
const MIN_UNFOLDED_HEIGHT = 300;
const FOLDED_HEIGHT = 48;

/**
 * Which of the room's windows shows its whole content. The others are folded into a bar, so that a
 * small screen keeps its place for the conversation. While there is little height, as with the
 * keyboard open, all of them are.
 */
export class WindowOrder {
  /** The newest is the last one. */
  private unfolded: readonly string[] = [];
  /** How high the controls below its picture are, for each window. */
  private readonly controlsHeights = new Map<string, number>();
  /** Of the place that windows and conversation share, in pixels. */
  height = MIN_DRAG_HEIGHT;

  constructor() {
    makeAutoObservable(this);
  }

  setHeight(height: number): void {
    this.height = height;
  }

  get isRoomy(): boolean {
    return this.height >= MIN_DRAG_HEIGHT;
  }

  /** Whether there is the height for its whole content and for the conversation. */
  hasRoomFor(name: string): boolean {
    const foldedHeight = this.controlsHeights.size > 1 ? FOLDED_HEIGHT : 0;
    return (
      this.height >= MIN_UNFOLDED_HEIGHT + foldedHeight + (this.controlsHeights.get(name) ?? 0)
    );
  }

  isUnfolded(name: string): boolean {
    return this.hasRoomFor(name) && this.unfolded.at(-1) === name;
  }

  /** A new window shows itself whole. */
  open(name: string, controlsHeight: number): void {
    this.controlsHeights.set(name, controlsHeight);
    this.unfold(name);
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
    this.controlsHeights.delete(name);
    this.unfolded = this.unfolded.filter((other) => other !== name);
  }
}
