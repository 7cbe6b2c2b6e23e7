import { setTimeout as sleep } from 'node:timers/promises';
import { Member } from '../../service/rooms/member';
import { roomAuthority } from '../../service/rooms/rights';
import { CPU_SLOWDOWN, inRoom, type Phone, withApp } from './phone_in_room';

const NAME_ID = 102;
const MOMENTS = 500;
const ROUNDS = 5;
/** As the browser's own tools call it. */
const SLOW_4G = {
  offline: false,
  latency: 562.5,
  downloadThroughput: 180_000,
  uploadThroughput: 84_375,
};

/** How soon a profile can be read on a bad network, and how a long one scrolls on a slow phone. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    console.log(await inRoom(browser, appDirectory, measure));
  });
}

async function measure({ page, devtools, service, room }: Phone): Promise<string> {
  const profile = service.state.profiles.of(NAME_ID);
  for (let number = 1; number <= MOMENTS; number++) {
    const text = `اللحظة ${number}: مساء الخير على الجميع، كان اليوم طويلاً وجميلاً. `.repeat(2);
    service.state.profiles.publish(profile, 'moment', text, '');
  }
  const member = new Member({
    nameId: NAME_ID,
    nickname: 'Dalia',
    avatarIcon: '3',
    tier: 5,
    nameColorType: '0',
    look: profile,
    statusText: 'Here',
    authority: roomAuthority(0),
    origin: { address: '', device: '' },
    receive: () => {},
  });
  room.join(member);

  await page.getByRole('button', { name: /^Users/ }).click();
  await devtools.send('Network.enable');
  await devtools.send('Network.emulateNetworkConditions', SLOW_4G);
  await page.getByRole('button', { name: 'Dalia' }).first().tap();
  await page.getByRole('button', { name: 'View profile' }).waitFor();
  // The time that people take to find an entry.
  await sleep(700);
  const readable = await page.evaluate(async () => {
    const buttons = [...document.querySelectorAll<HTMLElement>('[role="dialog"] li button')];
    const start = performance.now();
    buttons.find((button) => button.textContent === 'View profile')!.click();
    while (!document.querySelector('main[aria-label="Dalia"] h2')) {
      await new Promise(requestAnimationFrame);
    }
    return performance.now() - start;
  });
  await devtools.send('Network.emulateNetworkConditions', {
    ...SLOW_4G,
    latency: 0,
    downloadThroughput: -1,
    uploadThroughput: -1,
  });

  await page.getByRole('tab', { name: 'Moments' }).tap();
  await page.getByText(`اللحظة ${MOMENTS}:`).first().waitFor();
  await sleep(1000);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
  // Without the time in which other programs had the processor.
  await devtools.send('Performance.disable');
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  // The best of all rounds: what else the machine does can only add to a time.
  let work = Number.POSITIVE_INFINITY;
  for (let round = 0; round < ROUNDS; round++) {
    const before = await taskSeconds(devtools);
    const frames = await page.evaluate(async () => {
      const panel = document.querySelector('[role="tabpanel"]:not([hidden])')!;
      panel.scrollTop = 0;
      let count = 0;
      for (; count < 200; count++) {
        // As after a firm push.
        panel.scrollTop += 60;
        await new Promise(requestAnimationFrame);
      }
      return count;
    });
    work = Math.min(work, ((await taskSeconds(devtools)) - before) / frames);
  }
  return (
    `profile on Slow 4G readable after ${readable.toFixed(0)} ms (at most 1000); ` +
    `${MOMENTS} moments scroll with ${(work * 1000).toFixed(1)} ms of work a frame (at most 16)`
  );
}

async function taskSeconds(devtools: Phone['devtools']): Promise<number> {
  const { metrics } = await devtools.send('Performance.getMetrics');
  return metrics.find(({ name }) => name === 'TaskDuration')!.value;
}
