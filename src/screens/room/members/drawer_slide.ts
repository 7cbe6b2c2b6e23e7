/**
 * How far a finger must move to start pulling the drawer, and the minimum ratio of its horizontal to
 * its vertical movement.
 */
const MIN_PULL_PX = 7;
const MIN_PULL_SLOPE = 1.18;
/** A pull can open the drawer only if it starts near the edge, within this fraction of the chat's width. */
const EDGE_FRACTION = 0.2;
/** If the finger rests for longer than this before it is lifted, its velocity counts as 0. */
const REST_MS = 80;
const EASE_OUT = 'cubic-bezier(0.215, 0.61, 0.355, 1)';

/**
 * The elements that move. The chat covers the drawer and moves out of its way; the drawer itself
 * moves only a little.
 */
interface DrawerLayers {
  readonly shell: HTMLElement;
  readonly drawer: HTMLElement;
  readonly chat: HTMLElement;
}

interface DrawerListener {
  /** Called when the drawer becomes visible or is hidden. */
  readonly onVisibilityChange: (isVisible: boolean) => void;
  /** Called when the user has pulled the drawer open or closed. */
  readonly onPulled: (isOpen: boolean) => void;
}

interface Pull {
  readonly pointerId: number;
  readonly wasOpen: boolean;
  started: boolean;
  /** The drawer's position when the pull began. */
  from: number;
  /** The finger's distance from the edge, first where it touched the screen, and later where the pull began. */
  x: number;
  readonly y: number;
  lastX: number;
  lastAt: number;
  /** In pixels per second, positive toward the open position. */
  velocity: number;
}

interface RunningSlide {
  readonly from: number;
  readonly target: 0 | 1;
  readonly animations: readonly Animation[];
}

/**
 * Slides the drawer, either with an animation or along with the user's finger. Its position goes
 * from 0 (closed) to 1 (open).
 */
export class DrawerSlide {
  private position = 0;
  private runningSlide: RunningSlide | null = null;
  private pull: Pull | null = null;

  constructor(
    private readonly layers: DrawerLayers,
    private readonly listener: DrawerListener,
  ) {
    this.setPosition(0);
  }

  /** Handles pulls until the returned function is called. */
  handlePulls(): () => void {
    const ended = new AbortController();
    const listen = (type: keyof HTMLElementEventMap, handler: (event: PointerEvent) => void) =>
      this.layers.shell.addEventListener(type, handler as EventListener, { signal: ended.signal });
    listen('pointerdown', (event) => this.begin(event));
    listen('pointermove', (event) => this.move(event));
    listen('pointerup', (event) => this.end(event, false));
    listen('pointercancel', (event) => this.end(event, true));
    // Otherwise the browser would scroll during the pull, and treat the next tap as the end of that
    // scroll.
    const preventScroll = (event: TouchEvent) => this.pull?.started && event.preventDefault();
    this.layers.shell.addEventListener('touchmove', preventScroll, {
      passive: false,
      signal: ended.signal,
    });
    return () => ended.abort();
  }

  async slideTo(target: 0 | 1, velocity = 0): Promise<void> {
    if (this.runningSlide?.target === target) return;
    const from = this.stop();
    const duration = slideDuration(Math.abs(target - from), velocity);
    this.setPosition(target);
    if (target === 1) this.listener.onVisibilityChange(true);
    if (duration > 0 && !matchMedia('(prefers-reduced-motion: reduce)').matches) {
      const { drawer, chat } = this.layers;
      const timing = { duration, easing: EASE_OUT };
      const animations = [
        drawer.animate({ transform: [drawerAt(from), drawerAt(target)] }, timing),
        chat.animate({ transform: [chatAt(from), chatAt(target)] }, timing),
      ];
      const runningSlide = { from, target, animations };
      this.runningSlide = runningSlide;
      await Promise.allSettled(animations.map((animation) => animation.finished));
      // Another slide or a pull has started in the meantime.
      if (this.runningSlide !== runningSlide) return;
      this.runningSlide = null;
    }
    if (target === 0) this.listener.onVisibilityChange(false);
  }

  private begin(event: PointerEvent): void {
    // With a mouse, the same movement selects text.
    if (this.pull || !event.isPrimary || event.pointerType === 'mouse') return;
    const x = this.distanceFromEdge(event);
    if (this.position === 0 && x > this.layers.shell.clientWidth * EDGE_FRACTION) return;
    this.pull = {
      pointerId: event.pointerId,
      wasOpen: this.position > 0,
      started: false,
      from: 0,
      x,
      y: event.clientY,
      lastX: x,
      lastAt: event.timeStamp,
      velocity: 0,
    };
  }

  private move(event: PointerEvent): void {
    const { pull } = this;
    if (pull?.pointerId !== event.pointerId) return;
    const x = this.distanceFromEdge(event);
    if (!pull.started) {
      const distance = pull.wasOpen ? pull.x - x : x - pull.x;
      if (distance <= MIN_PULL_PX || distance < Math.abs(event.clientY - pull.y) * MIN_PULL_SLOPE)
        return;
      pull.started = true;
      pull.x = x;
      pull.from = this.stop();
      // Prevents a click on the element under the finger.
      this.layers.shell.setPointerCapture(event.pointerId);
      this.listener.onVisibilityChange(true);
    }
    const elapsed = event.timeStamp - pull.lastAt;
    if (elapsed > 0) pull.velocity = ((x - pull.lastX) * 1000) / elapsed;
    pull.lastX = x;
    pull.lastAt = event.timeStamp;
    const moved = (x - pull.x) / this.layers.drawer.clientWidth;
    this.setPosition(Math.min(Math.max(pull.from + moved, 0), 1));
  }

  private end(event: PointerEvent, isCancelled: boolean): void {
    const { pull } = this;
    if (pull?.pointerId !== event.pointerId) return;
    this.pull = null;
    if (!pull.started) return;
    const { wasOpen } = pull;
    const velocity = event.timeStamp - pull.lastAt > REST_MS ? 0 : pull.velocity;
    const isOpen = isCancelled ? wasOpen : opensAfterPull(wasOpen, this.position, velocity);
    void this.slideTo(isOpen ? 1 : 0, velocity);
    // Reported immediately, not after the animation, because the user may already tap a member
    // during the slide.
    if (isOpen !== wasOpen) this.listener.onPulled(isOpen);
  }

  /** The finger's distance from the edge at which the drawer is. */
  private distanceFromEdge(event: PointerEvent): number {
    const { shell } = this.layers;
    const { left, right } = shell.getBoundingClientRect();
    return shell.dataset.side === 'right' ? right - event.clientX : event.clientX - left;
  }

  private setPosition(position: number): void {
    this.position = position;
    this.layers.drawer.style.transform = drawerAt(position);
    this.layers.chat.style.transform = chatAt(position);
  }

  /** Stops the animation and keeps the drawer where it is. Returns its position. */
  private stop(): number {
    const { runningSlide } = this;
    if (runningSlide) {
      this.runningSlide = null;
      const progress = runningSlide.animations[0]?.effect?.getComputedTiming().progress ?? 1;
      this.setPosition(runningSlide.from + (this.position - runningSlide.from) * progress);
      for (const animation of runningSlide.animations) animation.cancel();
    }
    return this.position;
  }
}

/**
 * Whether the drawer opens or stays open after a pull. A short pull is enough to open it, and also to
 * close it.
 */
export function opensAfterPull(wasOpen: boolean, position: number, velocity: number): boolean {
  return wasOpen ? velocity >= -300 && position >= 0.78 : velocity > 420 || position > 0.32;
}

/** The duration in milliseconds; `distance` is a fraction of the drawer's width. */
export function slideDuration(distance: number, velocity: number): number {
  if (distance < 0.001) return 0;
  const duration = Math.min(Math.max(Math.round(distance * 230), 90), 250);
  if (Math.abs(velocity) <= 900) return duration;
  return Math.min(Math.max(Math.round(duration * 0.72), 70), 190);
}

// `--side` is -1 if the drawer is on the right.

function chatAt(position: number): string {
  return `translateX(calc(var(--drawer-width) * var(--side) * ${position}))`;
}

function drawerAt(position: number): string {
  return `translateX(calc(-18px * var(--side) * ${1 - position}))`;
}
