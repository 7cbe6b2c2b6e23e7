import { makeAutoObservable } from 'mobx';

/** So high, in pixels, that panels can be dragged about over the conversation. */
const ROOMY = 440;
/** A window with a low picture, the panel of the own mic, and some lines of the conversation. */
const LOWEST = 300;
const BAR = 48;

/**
 * Which of the room's windows shows its whole content. The others are folded into a bar, so that a
 * small screen keeps its place for the conversation. While there is little height, as with the
 * keyboard open, all of them are.
 */
export class WindowOrder {
  /** The newest is the last one. */
  private unfolded: readonly string[] = [];
  /** How high the controls below its picture are, for each window. */
  private readonly controls = new Map<string, number>();
  /** Of the place that windows and conversation share, in pixels. */
  height = ROOMY;

  constructor() {
    makeAutoObservable(this);
  }

  setHeight(height: number): void {
    this.height = height;
  }

  get isRoomy(): boolean {
    return this.height >= ROOMY;
  }

  /** Whether there is the height for its whole content and for the conversation. */
  hasRoomFor(name: string): boolean {
    const others = this.controls.size > 1 ? BAR : 0;
    return this.height >= LOWEST + others + (this.controls.get(name) ?? 0);
  }

  isUnfolded(name: string): boolean {
    return this.hasRoomFor(name) && this.unfolded.at(-1) === name;
  }

  /** A new window shows itself whole. */
  open(name: string, controlsHeight: number): void {
    this.controls.set(name, controlsHeight);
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
    this.controls.delete(name);
    this.unfolded = this.unfolded.filter((other) => other !== name);
  }
}
