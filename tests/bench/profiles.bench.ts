/*
 * Fills a profile with moments on a running service, lets its owner join the room of an emulated
 * phone, and takes two measurements there. The first is the time from tapping the menu entry until
 * the profile's heading exists, with the network slowed down. The second is the CPU time for each
 * frame while the moments scroll, given as a multiple of a plain page's.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { Member } from '../../service/rooms/member';
import { roomAuthority } from '../../service/rooms/rights';
import { atMost } from './limits';
import { type Phone, withApp, withPhoneInRoom } from './phone_in_room';
import { compareToPlainPage, measurePlainPage } from './plain_page';
import { measureScrollWork, withSlowNetwork } from './slow_phone';

const NAME_ID = 102;
const MOMENTS = 500;

/** Measures how quickly a profile opens on a slow network, and the CPU time for scrolling a long one. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    console.log(await withPhoneInRoom(browser, appDirectory, measure));
  });
}

async function measure({ page, devtools, service, room }: Phone): Promise<string> {
  const profile = service.state.profiles.of(NAME_ID);
  // Numbers run from 1 to 500, so the text with number 500 belongs to the moment published last.
  for (let number = 1; number <= MOMENTS; number++) {
    const text = `اللحظة ${number}: مساء الخير على الجميع، كان اليوم طويلاً وجميلاً. `.repeat(2);
    service.state.profiles.publish(profile, 'moment', text, '');
  }
  const member = new Member({
    nameId: NAME_ID,
    nickname: 'Dalia',
    avatarIcon: '3',
    tier: 5,
    look: profile,
    statusText: 'Here',
    authority: roomAuthority(0),
    receive: () => {},
  });
  room.join(member);

  await page.getByRole('button', { name: /^Users/ }).click();
  // Only the opening is slowed down; the normal network is back before the Moments tab loads.
  const readable = await withSlowNetwork(devtools, () => openProfile(page));

  await page.getByRole('tab', { name: 'Moments' }).tap();
  await page.getByText(`اللحظة ${MOMENTS}:`).first().waitFor();
  // Work left over from opening the tab would otherwise count towards the first round of
  // scrolling.
  await sleep(1000);
  const work = await measureScrollWork(devtools, page.getByText(`اللحظة ${MOMENTS}:`).first());
  const plain = await measurePlainPage(page);
  return (
    `profile on Slow 4G readable after ${readable.toFixed(0)} ms (${atMost(1000, readable)}); ` +
    `${MOMENTS} moments take ${compareToPlainPage(work, plain, 2)} of work for each frame of a scroll`
  );
}

async function openProfile(page: Phone['page']): Promise<number> {
  await page.getByRole('button', { name: 'Dalia' }).first().tap();
  await page.getByRole('button', { name: 'View profile' }).waitFor();
  // Users take about this long to find the entry in the menu.
  await sleep(700);
  // Clicks and reads the clock inside the page, so that the time excludes messages between the
  // test and the browser. The pause above isn't counted either.
  return page.evaluate(async () => {
    const buttons = [...document.querySelectorAll<HTMLElement>('[role="dialog"] li button')];
    const start = performance.now();
    buttons.find((button) => button.textContent === 'View profile')!.click();
    // Checks once per frame, so the result can be up to about a frame too long.
    while (!document.querySelector('main[aria-label="Dalia"] h2')) {
      await new Promise(requestAnimationFrame);
    }
    return performance.now() - start;
  });
}
