/*
 * Tests how `AutoScroll` decides which lines to draw and when to follow the newest one, without a
 * browser. `View` replaces the scroll anchor with plain arithmetic on lines of 50 px, and a fake
 * clock replaces real time. Each test changes the model, the view's height or its position,
 * notifies `autoScroll`, and then checks the pixels left below the view and the scroll-down
 * button. Nothing notices such changes by itself, so the matching `on…` call has to follow each of
 * them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { model } from '../../../../model/model';
import { type FakePlatform, fakePlatform } from '../../../../platform/fake/fake_platform';
import { setPlatform } from '../../../../platform/platform';
import { personalSettings } from '../../../../settings/personal_settings';
import { publicMessage } from '../../../../text/testing';
import { TimelineScroll } from '../../timeline_scroll';
import { AutoScroll } from './auto_scroll';
import { linesInRange } from './line_range';
import type { ScrollAnchor } from './scroll_anchor';

const LINE_HEIGHT = 50;

/** A fake `ScrollAnchor` for a view in which all lines have the same height. */
class View {
  top = 0;
  viewHeight = 500;
  /** The additional height of the last line, in pixels. */
  grown = 0;
  hasSpace = false;
  /**
   * Read when the view is created, so the model must hold its lines before that.
   */
  drawn = linesInRange(model.room.publicLines.rows, null);
  autoScroll: AutoScroll | null = null;

  get above() {
    // `top` counts from the oldest line of the chat, drawn or not. With 150 older lines left out
    // and `top` at 9500, 9500 - 7500 = 2000 px are drawn above the view. A negative result means
    // the view shows a gap.
    return this.top - this.drawn.older * LINE_HEIGHT;
  }
  get below() {
    const height = (this.drawn.older + this.drawn.lines.length) * LINE_HEIGHT + this.grown;
    return height - this.top - this.viewHeight;
  }
  scrollTo(top: number) {
    // `top + below` is the lowest position possible, so an infinite `top` lands exactly at the
    // end.
    this.top = Math.min(top, this.top + this.below);
    this.autoScroll?.onScrolled();
  }
  scrollToEnd() {
    this.scrollTo(Number.POSITIVE_INFINITY);
  }
  glideToEnd() {
    this.scrollToEnd();
  }
  keepEnd() {
    this.scrollToEnd();
  }
  stopScrolling() {}
  hasSpaceFrom() {
    return this.hasSpace;
  }
  keepLinesInPlace() {}
  jumpToEnd() {
    this.scrollToEnd();
  }
  onLinesDrawn() {}
  onResized() {}
  measure() {}
}

let device: FakePlatform;
let view: View;
let autoScroll: AutoScroll;
let timeline: TimelineScroll;
/** How long drawing the lines takes, and how many times they were drawn. */
let drawing: { milliseconds: number; count: number };

function addLines(count = 1) {
  for (let i = 0; i < count; i++) model.room.publicLines.append(publicMessage({}));
}

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
  model.resetRoom();
  personalSettings.autoScroll = true;
  addLines(200);
  vi.stubGlobal('screen', { width: 500, height: 500 });
  view = new View();
  timeline = new TimelineScroll();
  // The cast turns off type checking, so a method that `AutoScroll` needs and `View` lacks shows
  // up only when a test runs.
  const anchor = view as unknown as ScrollAnchor;
  const lines = () => model.room.publicLines.rows;
  drawing = { milliseconds: 0, count: 0 };
  // `view.drawn` must be replaced before `onLinesDrawn`, which would otherwise measure the old
  // range. The clock moves by the set cost of drawing.
  autoScroll = new AutoScroll(anchor, timeline, lines, view.drawn, null, (drawn) => {
    device.clock.spend(drawing.milliseconds);
    drawing.count += 1;
    view.drawn = drawn;
    autoScroll.onLinesDrawn(drawn);
  });
  view.autoScroll = autoScroll;
  view.scrollToEnd();
});

async function receiveLine() {
  addLines();
  autoScroll.onLinesChanged();
  // Leaves time for a delayed drawing to happen.
  await device.clock.advance(150);
}

test.each<[string, number, boolean, number, boolean]>([
  ['at the end', 0, true, 0, false],
  ['90 px above the end', 90, true, 0, false],
  ['100 px above the end', 100, true, 150, true],
  ['at the end without auto-scroll', 0, false, 50, true],
])(
  'scrolls to a new line only if the view is near the end and auto-scroll is on: %s',
  async (_, above, autoScroll, left, button) => {
    personalSettings.autoScroll = autoScroll;
    view.scrollTo(view.top - above);
    // The new line adds 50 px: from 100 px above the end 150 px are left, while from 90 px the
    // view follows to 0.
    await receiveLine();
    expect([view.below, timeline.showScrollDown]).toEqual([left, button]);
  },
);

test.each([
  [300, false, 300, true],
  [20, false, 0, false],
  [300, true, 0, false],
])(
  'after the newest line was unfolded by %i px (the whole text fits: %s), %i px are hidden below the screen',
  async (grown, hasSpace, left, button) => {
    Object.assign(view, { grown, hasSpace });
    // `View` ignores the element and answers from `hasSpace`, so an empty object will do.
    autoScroll.onTextUnfolded({} as Element);
    autoScroll.onResized();
    expect([view.below, timeline.showScrollDown]).toEqual([left, button]);
    await receiveLine();
    // A view at the end stays at 0, while one that is 300 px short of it falls back to 350 px.
    expect([view.below, timeline.showScrollDown]).toEqual([left && left + LINE_HEIGHT, button]);
    autoScroll.glideToEnd();
    await receiveLine();
    // This time the line grows without being unfolded.
    view.grown += 300;
    autoScroll.onResized();
    expect([view.below, timeline.showScrollDown]).toEqual([0, false]);
  },
);

test('unfolding an older line does not scroll the chat, even if everything below that line fits on the screen', async () => {
  view.scrollTo(view.top - 300);
  const { top } = view;
  view.hasSpace = true;
  // The view is 300 px above the end, so the unfolded line isn't taken for the newest one.
  autoScroll.onTextUnfolded({} as Element);
  await receiveLine();
  expect(view.top).toBe(top);
});

test('keeps scrolling to the newest lines while many arrive', async () => {
  for (let i = 0; i < 20; i++) {
    addLines(3);
    autoScroll.onLinesChanged();
    await device.clock.advance(20);
  }
  await device.clock.advance(150);
  // Sixty lines came within 400 ms. No line may be left undrawn after the last drawn one.
  expect([view.below, view.drawn.newer]).toEqual([0, 0]);
});

test('keeps showing the newest lines when the view shrinks', () => {
  view.viewHeight = 200;
  // The scroll is reported before the resize, and must not be taken for the user leaving the end.
  view.scrollTo(view.top - 50);
  autoScroll.onResized();
  expect([view.below, timeline.showScrollDown]).toEqual([0, false]);
});

test('draws many new lines in few steps on a slow phone, but without long delays', async () => {
  drawing.milliseconds = 20;
  const end = device.clock.now() + 1000;
  // Goes by the clock rather than a number of rounds, since drawing uses up time too. At most 14
  // drawings of 20 ms make 280 ms out of about 1100.
  while (device.clock.now() < end) {
    addLines();
    autoScroll.onLinesChanged();
    await device.clock.advance(20);
  }
  await device.clock.advance(100);
  expect(view.drawn.lines.at(-1)).toBe(model.room.publicLines.rows.at(-1));
  // Drawing takes up about a quarter of the time.
  expect(drawing.count).toBeLessThanOrEqual(14);
});

test('draws only the new lines that fit above the keyboard, and more once the keyboard closes', async () => {
  view.viewHeight = 150;
  autoScroll.onResized();
  const whole = view.drawn.lines.length;
  await receiveLine();
  // One line more in the chat, but no more lines drawn than before.
  expect(view.drawn.lines).toHaveLength(whole);
  addLines(50);
  await receiveLine();
  expect(view.drawn.lines.length).toBeLessThan(whole * 0.6);
  expect(view.above).toBeGreaterThanOrEqual(96);
  view.viewHeight = 500;
  autoScroll.onResized();
  expect(view.above).toBeGreaterThanOrEqual(96);
});

test('draws and shows new lines even if other work delays every timer', async () => {
  drawing.milliseconds = 100;
  for (let i = 0; i < 5; i++) {
    // Five lines arrive, but three drawings are enough, because lines that come in between share
    // the next one.
    addLines();
    autoScroll.onLinesChanged();
    await Promise.resolve();
    // Typing delays every timer.
    device.clock.spend(150);
  }
  expect([drawing.count, view.drawn.lines.at(-1)]).toEqual([3, model.room.publicLines.rows.at(-1)]);
  expect(view.below).toBe(0);
});

test('still draws new lines after the clock was set back', async () => {
  await receiveLine();
  // Sets the clock back by one hour, so the last drawing seems to lie in the future.
  device.clock.spend(-3_600_000);
  await receiveLine();
  await device.clock.advance(150);
  expect(view.drawn.lines.at(-1)).toBe(model.room.publicLines.rows.at(-1));
});

test('without auto-scroll, many new lines do not move the view', () => {
  personalSettings.autoScroll = false;
  const { top } = view;
  addLines(100);
  autoScroll.onLinesChanged();
  // The view stays put, and the lines at its top must remain drawn.
  expect([view.top, view.above >= 0, timeline.showScrollDown]).toEqual([top, true, true]);
  autoScroll.glideToEnd();
  expect([view.below, view.drawn.newer, timeline.showScrollDown]).toEqual([0, 0, false]);
});

test('draws older lines while the user scrolls up, and newer ones on the way back to the end', () => {
  // Forty steps of 200 px cover 8000 of the chat's 10000 px. Fewer than 100 drawn lines at the end
  // shows that lines left behind are dropped.
  for (let i = 0; i < 40; i++) {
    view.scrollTo(view.top - 200);
    expect(Math.min(view.above, view.below)).toBeGreaterThanOrEqual(0);
  }
  expect(view.drawn.lines.length).toBeLessThan(100);
  addLines(30);
  autoScroll.onLinesChanged();
  const { top } = view;
  expect(timeline.showScrollDown).toBe(true);
  for (let i = 0; i < 20; i++) view.scrollTo(view.top + 200);
  // Twenty steps of 200 px make exactly 4000 px, so drawing newer lines must not shift the view.
  expect(view.top).toBe(top + 4000);
  autoScroll.glideToEnd();
  expect([view.below, view.drawn.newer, timeline.showScrollDown]).toEqual([0, 0, false]);
});

test('scrolls to new lines again if the chat is cleared while the user reads older lines', async () => {
  view.scrollTo(view.top - 1000);
  model.room.publicLines.clear();
  addLines(2);
  autoScroll.onLinesChanged();
  // Together with the first two, these lines take up 1100 px, more than the view's 500, so it has
  // to scroll to reach the end.
  for (let i = 0; i < 20; i++) await receiveLine();
  expect([view.below, timeline.showScrollDown]).toEqual([0, false]);
});

test('the keyboard neither hides the newest line nor moves older lines that the user is reading', () => {
  view.viewHeight = 250;
  autoScroll.onResized();
  expect(view.below).toBe(0);
  view.scrollTo(view.top - 300);
  const { top } = view;
  view.viewHeight = 500;
  autoScroll.onResized();
  // With 300 px hidden below a view of 250 px, growing to 500 px still leaves 50 px below, so
  // there is no need to move.
  expect(view.top).toBe(top);
});
