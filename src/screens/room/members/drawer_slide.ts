/** How far a finger goes before it pulls the drawer, and how much more along than across. */
const MIN_PULL_PX = 7;
const MIN_PULL_SLOPE = 1.18;
/** The part of the chat's width from which the drawer can be pulled out. */
const EDGE_FRACTION = 0.2;
/** A finger that rests so long before it lifts throws nothing. */
const REST_MS = 80;
const EASE_OUT = 'cubic-bezier(0.215, 0.61, 0.355, 1)';

/** What moves: the drawer a little, and the chat, which lies on it, out of its way. */
interface DrawerLayers {
  readonly shell: HTMLElement;
  readonly drawer: HTMLElement;
  readonly chat: HTMLElement;
}

interface DrawerListener {
  /** The drawer comes into sight, or is out of it. */
  readonly onSeen: (isSeen: boolean) => void;
  /** A finger has opened or closed it. */
  readonly onPulled: (isOpen: boolean) => void;
}

interface Pull {
  readonly pointerId: number;
  readonly wasOpen: boolean;
  started: boolean;
  /** The drawer's position when the pull began. */
  from: number;
  /** Where the finger went down, then where the pull began. */
  x: number;
  readonly y: number;
  lastX: number;
  lastAt: number;
  /** In pixels a second, positive towards the open drawer. */
  velocity: number;
}

interface RunningSlide {
  readonly from: number;
  readonly target: 0 | 1;
  readonly animations: readonly Animation[];
}

/** Slides the drawer, by itself or under a finger. Positions run from 0, closed, to 1. */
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

  /** Follows fingers until the returned function is called. */
  followFingers(): () => void {
    const ended = new AbortController();
    const listen = (type: keyof HTMLElementEventMap, handler: (event: PointerEvent) => void) =>
      this.layers.shell.addEventListener(type, handler as EventListener, { signal: ended.signal });
    listen('pointerdown', (event) => this.begin(event));
    listen('pointermove', (event) => this.move(event));
    listen('pointerup', (event) => this.end(event, false));
    listen('pointercancel', (event) => this.end(event, true));
    // Else the browser takes the pull for a scroll, and the next tap for the end of it.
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
    if (target === 1) this.listener.onSeen(true);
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
      // Something else has moved it meanwhile.
      if (this.runningSlide !== runningSlide) return;
      this.runningSlide = null;
    }
    if (target === 0) this.listener.onSeen(false);
  }

  private begin(event: PointerEvent): void {
    if (this.pull || !event.isPrimary) return;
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
      // What lies under the finger is not tapped.
      this.layers.shell.setPointerCapture(event.pointerId);
      this.listener.onSeen(true);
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
    // At once: whoever taps a member on the way means what they see.
    if (isOpen !== wasOpen) this.listener.onPulled(isOpen);
  }

  /** How far the finger is from the edge that the drawer comes from. */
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

  /** Stops the drawer where it is. */
  private stop(): number {
    const { runningSlide } = this;
    if (runningSlide) {
      this.runningSlide = null;
      const done = runningSlide.animations[0]?.effect?.getComputedTiming().progress ?? 1;
      this.setPosition(runningSlide.from + (this.position - runningSlide.from) * done);
      for (const animation of runningSlide.animations) animation.cancel();
    }
    return this.position;
  }
}

/** A closed drawer needs less of a pull to open than an open one to stay. */
export function opensAfterPull(wasOpen: boolean, position: number, velocity: number): boolean {
  return wasOpen ? velocity >= -300 && position >= 0.78 : velocity > 420 || position > 0.32;
}

/** In milliseconds, for a way as a part of the drawer's width. */
export function slideDuration(distance: number, velocity: number): number {
  if (distance < 0.001) return 0;
  const duration = Math.min(Math.max(Math.round(distance * 230), 90), 250);
  if (Math.abs(velocity) <= 900) return duration;
  return Math.min(Math.max(Math.round(duration * 0.72), 70), 190);
}

// `--side` is -1 where the drawer comes from the right.

function chatAt(position: number): string {
  return `translateX(calc(var(--drawer-width) * var(--side) * ${position}))`;
}

function drawerAt(position: number): string {
  return `translateX(calc(-18px * var(--side) * ${1 - position}))`;
}
