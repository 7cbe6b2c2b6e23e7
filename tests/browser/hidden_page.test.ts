/*
 * Checks that a page which the user can't see stays connected, reports that it is hidden, and
 * still announces private messages. A page becomes hidden either through `hide` while it runs, or
 * through an init script before it loads. Two tests record the frames that the page sends and
 * search their text, so the recording has to start before the page is opened.
 */
import type { Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { enterRoom, expect, memberOf, openHome, recordSentFrames, test } from './app';

const HEARTBEAT_MS = 5000;

/**
 * Simulates a hidden page, which headless browsers don't support. Sends the event and stops all timers, since
 * phones hardly run them in the background.
 */
function hide(page: Page): Promise<void> {
  return page.evaluate(() => {
    // Timer numbers ascend, and timeouts and intervals share them. A new timer therefore has the
    // highest number: if it gets 57, clearing 57 down to 1 stops everything that was started
    // before.
    for (let timer = window.setTimeout(() => {}); timer > 0; timer--) clearTimeout(timer);
    window.setTimeout = (() => 0) as unknown as typeof setTimeout;
    window.setInterval = (() => 0) as unknown as typeof setInterval;
    window.requestAnimationFrame = () => 0;
    // Defined on the document itself, the value shadows the browser's own getter. It must be in
    // place before the event, whose listeners read it.
    Object.defineProperty(document, 'hidden', { value: true });
    document.dispatchEvent(new Event('visibilitychange'));
  });
}

test('a hidden page keeps its connection alive', async ({ page }) => {
  // Shortens the heartbeat, so that the test takes seconds instead of minutes.
  await page.route(/\/tunnel\/http\?.*config/, async (route) => {
    const reply = await route.fetch();
    const body = (await reply.text()).replace(/"heartbeatMs":\d+/, `"heartbeatMs":${HEARTBEAT_MS}`);
    await route.fulfill({ response: reply, body });
  });
  const sentFrames = recordSentFrames(page);
  const count = (text: string) => sentFrames.filter((message) => message.includes(text)).length;

  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Owl');
  await hide(page);
  await expect.poll(() => count('"hidden"')).toBe(1);
  const before = count('"PING"');
  const newPings = () => count('"PING"') - before;
  // Counts only pings sent after the page was hidden. Three of them take about 15 seconds at this
  // heartbeat, well within the timeout.
  await expect.poll(newPings, { timeout: 60_000 }).toBeGreaterThan(2);
});

test('a page that is opened in the background counts as hidden', async ({ page }) => {
  await page.addInitScript(() => Object.defineProperty(document, 'hidden', { value: true }));
  const sentFrames = recordSentFrames(page);
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Tern');
  await expect.poll(() => sentFrames.some((message) => message.includes('"hidden"'))).toBe(true);
});

test('a hidden page plays a sound for a private message if notifications are not allowed', {
  tag: '@whole-browser',
}, async ({ page, service }) => {
  await page.addInitScript(() => {
    const { start } = AudioBufferSourceNode.prototype;
    // Leaves a trace in the title, where the test can see it, and then starts the sound as usual
    // with the same arguments.
    AudioBufferSourceNode.prototype.start = function (...when) {
      document.title = 'It sounds';
      return start.apply(this, when);
    };
  });
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Swift');
  const omar = await TestClient.enter(service, 'Omar', '1003');
  await hide(page);
  const toNameId = memberOf(service, '1003', 'Swift')?.nameId;
  await omar.request('DM_SEND', { toNameId, text: 'Are you there?', clientMsgId: 'dm-1' });
  await expect(page).toHaveTitle('It sounds');
  await omar.disconnect();
});
