/*
 * Fills a room with simulated members, opens the list of users, and then slows the phone down.
 * Each round clicks the first member's button and waits until the menu is there. The fastest round
 * is compared with a plain page that is measured after the same slowdown.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { startCrowd } from '../../service/example/crowd';
import { type Phone, ROOM, withApp, withPhoneInRoom } from './phone_in_room';
import { compareToPlainPage, measurePlainPage } from './plain_page';
import { slowDown } from './slow_down';

const MEMBERS = 1000;
const ROUNDS = 15;

/** Measures how quickly a slow phone opens a member's menu in a large room. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    console.log(await withPhoneInRoom(browser, appDirectory, measure));
  });
}

async function measure({ page, service }: Phone): Promise<string> {
  // With both rates at 0, no simulated chat or coming and going disturbs the rounds.
  const people = startCrowd(service, {
    roomNo: ROOM,
    members: MEMBERS,
    chatPerSecond: 0,
    joinLeavePerSecond: 0,
  });
  await page.getByRole('button', { name: /^Users/ }).click();
  await sleep(3000);
  await slowDown(page);
  // Only the best round counts, since other load on the machine can only slow rounds down.
  let fastest = Number.POSITIVE_INFINITY;
  for (let round = 0; round < ROUNDS; round++) {
    // The clock runs inside the page, so the time excludes the messages between the test and the
    // browser.
    const milliseconds = await page.evaluate(async () => {
      // Starts each round at the beginning of a frame, so that the wait for the next frame varies
      // less.
      await new Promise(requestAnimationFrame);
      const start = performance.now();
      document.querySelector<HTMLElement>('aside li button')!.click();
      do {
        await new Promise(requestAnimationFrame);
        await scheduler.postTask(() => {}, { priority: 'user-blocking' });
      } while (!document.querySelector('[role="dialog"] li button'));
      return performance.now() - start;
    });
    fastest = Math.min(fastest, milliseconds);
    await page.keyboard.press('Escape');
    // If the old dialog were still there, the next round would take its buttons for the new menu
    // and end too early.
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    await sleep(300);
  }
  people.stop();
  const plain = await measurePlainPage(page);
  return `${MEMBERS} members: a menu is there ${compareToPlainPage(fastest, plain, 30)} after the tap`;
}
