/*
 * Exercises the rules for when the timeline follows new lines, using a plain object for the list
 * and a bare event target for the scroller. Tests change the list's numbers, tell `follow` about
 * it, then read the distance left to the end and the button's state.
 */
import type { VirtualizerHandle } from 'virtua';
import { beforeEach, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../../../../platform/fake/fake_platform';
import { usePlatform } from '../../../../platform/platform';
import { GeneralSetCtrl } from '../../../../settings/general_set_ctrl';
import { TimelineScroll } from '../../timeline_scroll';
import { FollowScroll } from './follow_scroll';

const VIEWPORT = 500;

let device: FakePlatform;
let list: { scrollOffset: number; scrollSize: number; viewportSize: number };
let scroller: EventTarget;
let timeline: TimelineScroll;
let follow: FollowScroll;

beforeEach(() => {
  device = fakePlatform();
  usePlatform(device);
  GeneralSetCtrl.current.autoScroll = true;
  // `FollowScroll` keeps this very object, so tests must change its fields, not replace it. It
  // starts at the end: 2000 - 1500 - 500 = 0.
  list = { scrollOffset: 1500, scrollSize: 2000, viewportSize: VIEWPORT };
  timeline = new TimelineScroll();
  scroller = Object.assign(new EventTarget(), {
    scrollTo: ({ top }: { top: number }) => scrollTo(top),
  });
  follow = new FollowScroll(
    list as VirtualizerHandle,
    scroller as unknown as HTMLElement,
    timeline,
    true,
  );
  follow.scrolled();
});

/**
 * Clamps like a real scroller, because `FollowScroll` passes the whole scroll size as target: 2000
 * becomes 1500. Smooth scrolling also lands at once.
 */
function scrollTo(offset: number) {
  list.scrollOffset = Math.min(offset, list.scrollSize - list.viewportSize);
  follow.scrolled();
}

/**
 * The touch must come first; without it the movement counts as the timeline's own and following
 * goes on.
 */
function pullTo(offset: number) {
  scroller.dispatchEvent(new Event('touchmove'));
  scrollTo(offset);
}

async function addLine(height = 60) {
  list.scrollSize += height;
  follow.grew();
  await device.clock.advance(150);
}

const distance = () => list.scrollSize - list.scrollOffset - list.viewportSize;

// The limit is 96 px: from 90 the new line is followed, from 100 the distance grows by its 60 px
// to 160.
test.each<[string, number, boolean, number, boolean]>([
  ['at the end', 0, true, 0, false],
  ['90 px above it', 90, true, 0, false],
  ['100 px above it', 100, true, 160, true],
  ['at the end without auto-scroll', 0, false, 60, true],
])('a new line for who is %s', async (_, above, autoScroll, left, button) => {
  GeneralSetCtrl.current.autoScroll = autoScroll;
  pullTo(1500 - above);
  await addLine();
  expect([distance(), timeline.showScrollDown]).toEqual([left, button]);
});

test('a rush of lines does not lose who follows them', async () => {
  for (let i = 0; i < 20; i++) {
    list.scrollSize += 60;
    follow.grew();
    await device.clock.advance(20);
  }
  await device.clock.advance(150);
  expect(distance()).toBe(0);
});

test('the keyboard hides the newest line from nobody, and moves nobody who reads older ones', () => {
  list.viewportSize = 250;
  follow.resized();
  expect(distance()).toBe(0);
  pullTo(300);
  list.viewportSize = VIEWPORT;
  follow.resized();
  expect(list.scrollOffset).toBe(300);
  follow.rested();
  expect(timeline.showScrollDown).toBe(true);
  follow.glideToEnd();
  expect([distance(), timeline.showScrollDown]).toEqual([0, false]);
});
