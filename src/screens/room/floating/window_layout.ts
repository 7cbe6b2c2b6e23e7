import { makeAutoObservable } from 'mobx';

/** The minimum height at which panels can be dragged over the chat, in pixels. */
const MIN_DRAG_HEIGHT = 440;
/** In pixels; enough for a window with a small picture, the mic panel and a few lines of the chat. */
const MIN_UNFOLDED_HEIGHT = 300;
const FOLDED_HEIGHT = 48;

/**
 * Decides which of the room's windows is unfolded. Each of the others is folded into a bar, to leave
 * space for the chat on small screens. If there is too little height, such as while the keyboard is
 * open, all windows are folded.
 */
export class WindowLayout {
  /** The names of the windows that the user hasn't folded. Only the last of them is shown unfolded. */
  private unfolded: readonly string[] = [];
  /** The height of the controls below the picture, for each open window. */
  private readonly controlsHeights = new Map<string, number>();
  /** The height that the windows and the chat share, in pixels. */
  height = MIN_DRAG_HEIGHT;

  constructor() {
    makeAutoObservable(this);
  }

  setHeight(height: number): void {
    this.height = height;
  }

  get canDrag(): boolean {
    return this.height >= MIN_DRAG_HEIGHT;
  }

  /** Whether there is enough height for the window's whole content beside the chat. */
  hasSpaceFor(name: string): boolean {
    const foldedHeight = this.controlsHeights.size > 1 ? FOLDED_HEIGHT : 0;
    return (
      this.height >= MIN_UNFOLDED_HEIGHT + foldedHeight + (this.controlsHeights.get(name) ?? 0)
    );
  }

  isUnfolded(name: string): boolean {
    return this.hasSpaceFor(name) && this.unfolded.at(-1) === name;
  }

  /** Adds a window and unfolds it. */
  open(name: string, controlsHeight: number): void {
    this.controlsHeights.set(name, controlsHeight);
    this.unfold(name);
  }

  unfold(name: string): void {
    this.unfolded = [...this.unfolded.filter((other) => other !== name), name];
  }

  /** Folds all windows. No other window unfolds instead, because the user wants more space. */
  foldAll(): void {
    this.unfolded = [];
  }

  /** Removes a closed window. The window that was unfolded before it unfolds again. */
  close(name: string): void {
    this.controlsHeights.delete(name);
    this.unfolded = this.unfolded.filter((other) => other !== name);
  }
}
