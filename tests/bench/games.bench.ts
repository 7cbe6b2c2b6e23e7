import { setTimeout as sleep } from 'node:timers/promises';
import type { Browser, CDPSession, Page } from '@playwright/test';
import { startGateway } from '../../gateway/server';
import { startService } from '../../service/service';
import { TestClient } from '../../service/test_client';
import { enterRoom, openHome, tr } from '../browser/app';
import { atMost } from './limits';
import { openPhone, ROOM, withApp } from './phone_in_room';
import { compareToPlainPage, measurePlainPage } from './plain_page';
import { slowDown } from './slow_down';
import { taskSeconds } from './slow_phone';

/** Only the best round counts, since garbage collection and other programs can only cost frames. */
const ROUNDS = 3;
const MOVES = 40;
const SETTLING_MS = 400;
const WATCHED_S = 8;
const TABLES = 200;
const TABLES_EACH = 5;
const LINES = 200;

/** Measures a game of Ludo between two phones, and the chat of a room with many such games. */
export async function run(): Promise<void> {
  await withApp(async (browser, appDirectory) => {
    const service = await startService();
    const gateway = await startGateway({ serviceUrl: service.url, appDirectory });
    await measureGame(browser, gateway.url);
    await gateway.close();
    await service.close();
  });
  await measureChat();
}

async function measureGame(browser: Browser, baseURL: string): Promise<void> {
  const openLudo = async (nickname: string) => {
    const phone = await openPhone(browser, baseURL);
    await openHome(phone, 'English');
    await enterRoom(phone, 'Poetry Night', nickname);
    await tap(phone, 'More');
    await tap(phone, 'Games');
    await tap(phone, /^Ludo V2/);
    await tap(phone, /^Online V2/);
    return phone;
  };
  const phones = [await openLudo('Anna'), await openLudo('Badr')] as const;
  await tap(phones[0], '2 players');
  await tap(phones[0], tr('ludo_create_classic', { seats: 2 }));
  await tap(phones[1], 'Enter');
  for (const phone of phones) await tap(phone, 'Ready');

  for (const phone of phones) await phone.evaluate(watchScreen);
  const times: number[] = [];
  for (let move = 0; move < MOVES; move++) {
    await sleep(SETTLING_MS);
    const isFirst = (await moves(phones[0]).count()) > 0;
    const [mover, other] = isFirst ? phones : [phones[1], phones[0]];
    const start = await moves(mover).first().evaluate(clickButton);
    await sleep(SETTLING_MS);
    times.push((await other.evaluate(firstChangeAfter, start)) - start);
  }

  const devtools = await phones[0].context().newCDPSession(phones[0]);
  // Measures thread time, which excludes the time in which other programs used the CPU.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  // Waits until the animation that prompts for a move has ended.
  await sleep(8000);
  let idle = Number.POSITIVE_INFINITY;
  for (let round = 0; round < ROUNDS; round++) idle = Math.min(idle, await busyShare(devtools));

  // Lets the service move for both players, so that a token is moving most of the time.
  for (const phone of phones) await tap(phone, 'Auto');
  await phones[1].close();
  await slowDown(phones[0]);
  await sleep(1000);
  const rounds = [];
  for (let round = 0; round < ROUNDS; round++) rounds.push(await countFrames(browser, phones[0]));
  const { drawn, dropped } = rounds.sort((a, b) => a.dropped - b.dropped)[0]!;

  const plain = await measurePlainPage(phones[0]);
  times.sort((a, b) => a - b);
  console.log(
    `Ludo: a move is on the other phone's screen after ${times[MOVES >> 1]} ms, at the latest ` +
      `${compareToPlainPage(times.at(-1)!, plain, 60)}; on a slow phone ${dropped} of ${drawn + dropped} frames ` +
      `are dropped while tokens move (${atMost(0, dropped)}), and a board on which nothing moves costs ` +
      `${(idle * 100).toFixed(2)} % of a core (about 0)`,
  );
}

/** The controls with which this phone's user can play now. */
const moves = (phone: Page) =>
  phone
    .getByRole('button', { name: 'Roll the dice', disabled: false })
    .or(phone.locator('[data-movable="true"]'));

function clickButton(button: SVGElement | HTMLElement): number {
  const start = Date.now();
  (button as HTMLElement).click();
  return start;
}

declare global {
  /** The times at which a change was visible on the screen. */
  var changes: number[];
}

function watchScreen(): void {
  globalThis.changes = [];
  new MutationObserver(async () => {
    await new Promise(requestAnimationFrame);
    // Runs after the frame that shows the change.
    await scheduler.postTask(() => {}, { priority: 'user-blocking' });
    changes.push(Date.now());
  }).observe(document.body, {
    subtree: true,
    childList: true,
    attributes: true,
    characterData: true,
  });
}

const firstChangeAfter = (start: number) => changes.find((time) => time >= start) ?? Infinity;

/** The share of a CPU core that the page uses. */
async function busyShare(devtools: CDPSession): Promise<number> {
  const before = await taskSeconds(devtools);
  await sleep(WATCHED_S * 1000);
  return ((await taskSeconds(devtools)) - before) / WATCHED_S;
}

/** Counts the frames of the browser's compositor, which moves the tokens without the main thread. */
async function countFrames(browser: Browser, phone: Page) {
  await browser.startTracing(phone, {
    categories: ['disabled-by-default-devtools.timeline.frame'],
  });
  await sleep(WATCHED_S * 1000);
  const trace = JSON.parse((await browser.stopTracing()).toString());
  const count = (eventName: string) =>
    trace.traceEvents.filter(({ name }: { name: string }) => name === eventName).length;
  return { drawn: count('DrawFrame'), dropped: count('DroppedFrame') };
}

const tap = (phone: Page, name: string | RegExp) =>
  phone.getByRole('button', { name, exact: true }).tap();

/** Measures the delay of chat lines with and without many running games. */
async function measureChat(): Promise<void> {
  const service = await startService();
  const room = service.state.room(ROOM);
  const writer = await TestClient.enter(service, 'Writer', ROOM);
  const reader = await TestClient.enter(service, 'Reader', ROOM);
  const chat = async () => {
    const times: number[] = [];
    for (let line = 0; line < LINES; line++) {
      const text = `line ${line}`;
      const start = performance.now();
      room.chat.say(room.find(writer.nameId), { text });
      await reader.nextPush('CHAT_MSG', (data) => data.text === text);
      times.push(performance.now() - start);
      await sleep(30);
    }
    times.sort((a, b) => a - b);
    const percentile = (share: number) => times[Math.floor(LINES * share)]!.toFixed(1);
    return `${percentile(0.5)} ms, the slowest twentieth ${percentile(0.95)} ms`;
  };
  const quiet = await chat();
  for (let table = 0; table < TABLES; table++) {
    if (table % TABLES_EACH === 0) await TestClient.enter(service, `Player ${table}`, ROOM);
    const player = [...room.members.values()].at(-1)!;
    const { games } = service.state;
    const newTable = games.create(room, player, 'ludo', { maxPlayers: 4, bots: 3 });
    games.act(newTable, player.nameId, { type: 'ludo_auto' });
    games.act(newTable, player.nameId, { type: 'ludo_ready', ready: true });
  }
  console.log(
    `Chat beside ${TABLES} tables that play: a line takes ${await chat()}; without them ${quiet}`,
  );
  await service.close();
}
