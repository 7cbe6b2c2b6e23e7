/*
 * Fills a room with 2,000 members and measures two things on a slowed-down phone: how soon the
 * member list starts to move after a tap, and how many frames are lost while people come and go.
 * The first part uses a crowd that stands still, the second one a crowd with constant changes.
 * Both parts use `toggleMembers`, which switches the list without knowing its state, so the number
 * of calls decides whether the list is open.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import { startCrowd } from '../../service/example/crowd';
import { type Phone, ROOM, withApp, withPhoneInRoom } from './phone_in_room';
import { compareToPlainPage, measurePlainPage } from './plain_page';
import { slowDown } from './slow_down';

const MEMBERS = 2000;
const JOINS_AND_LEAVES = 20;
const ROUNDS = 15;
const MEASURED_MS = 5000;

/** Measures the member list of a large room on a slow phone. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    console.log(await withPhoneInRoom(browser, appDirectory, measure));
  });
}

async function measure({ page, service }: Phone): Promise<string> {
  // Both crowds write no chat messages, so the measured work comes from the member list and not
  // from the timeline.
  const people = { roomNo: ROOM, members: MEMBERS, chatPerSecond: 0 };
  const quiet = startCrowd(service, { ...people, joinLeavePerSecond: 0 });
  await sleep(3000);
  await slowDown(page);
  // Only the best round counts, since other load on the machine can only slow rounds down.
  let fastest = Number.POSITIVE_INFINITY;
  for (let round = 0; round < ROUNDS; round++) {
    // Only opening the list is timed; the second call closes it again. Two calls per round leave
    // the list closed after the loop, which the frame measurement below relies on.
    fastest = Math.min(fastest, await toggleMembers(page));
    await sleep(500);
    await toggleMembers(page);
    await sleep(500);
  }
  // The first crowd has to stop before the plain page is measured and before the second crowd
  // starts.
  quiet.stop();
  const plain = await measurePlainPage(page);

  const lively = startCrowd(service, { ...people, joinLeavePerSecond: JOINS_AND_LEAVES });
  await sleep(3000);
  const closed = await droppedFrames(page);
  // The list is closed at this point, so this single call opens it for the second count.
  await toggleMembers(page);
  await sleep(500);
  const open = await droppedFrames(page);
  lively.stop();
  return (
    `${MEMBERS} members: the list begins to slide ${compareToPlainPage(fastest, plain, 15)} after the tap; ` +
    `with ${JOINS_AND_LEAVES} coming and going a second, ${open.toFixed(0)} % of the frames are ` +
    `dropped with the list open, ${closed.toFixed(0)} % without`
  );
}

/** Opens or closes the list. Returns the milliseconds until the first frame of its animation is ready. */
function toggleMembers(page: Page): Promise<number> {
  return page.evaluate(async () => {
    // Waits for a frame first, so that the tap falls at the same point of a frame in each round.
    await new Promise(requestAnimationFrame);
    const start = performance.now();
    document.querySelector<HTMLElement>('header button[aria-label^="Users"]')?.click();
    await new Promise(requestAnimationFrame);
    // The frame callback runs before the browser computes style and layout. A task posted from
    // there runs after it, so the time includes this work for the first frame.
    await scheduler.postTask(() => {}, { priority: 'user-blocking' });
    return performance.now() - start;
  });
}

async function droppedFrames(page: Page): Promise<number> {
  const frames = await page.evaluate(async (length) => {
    const start = performance.now();
    let frames = 0;
    while (performance.now() - start < length) {
      await new Promise(requestAnimationFrame);
      frames += 1;
    }
    return frames;
  }, MEASURED_MS);
  // 0.06 frames per millisecond are 60 per second, so 300 frames are expected in 5 seconds. If 285
  // are counted, 5 % were dropped.
  return 100 * (1 - frames / (MEASURED_MS * 0.06));
}
