/*
 * Checks on real pages that a tone from one person's microphone reaches the other, and that muting
 * silences it. The browser gets a tone file as its fake microphone, and the tests poll how loud
 * that tone is in the listener's page until it passes the threshold. Both fixtures belong to the
 * worker, so its tests share one `phones` and one set of browser arguments.
 */
import { test as base, expect, type Page } from '@playwright/test';
import { type Phones, startPhones, writeTone } from '../voice/phones';

const TONE = 1000;
const LOUD = -50;

const test = base.extend<object, { phones: Phones }>({
  phones: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of the fixtures here.
    async ({}, use) => {
      const phones = await startPhones();
      await use(phones);
      await phones.close();
    },
    { scope: 'worker' },
  ],
  launchOptions: [
    async ({ launchOptions }, use) => {
      const args = [`--use-file-for-fake-audio-capture=${await writeTone(TONE)}`];
      await use({ ...launchOptions, args: [...(launchOptions.args ?? []), ...args] });
    },
    { scope: 'worker' },
  ],
});

const hears = (page: Page) => () => page.evaluate((tone) => loudness(tone), TONE);
const isRecording = (page: Page) => () => page.evaluate(() => openMicrophones() > 0);

/** The quietest moment while the page does nothing but count. */
const quietestWhileBusy = (page: Page) =>
  page.evaluate((tone) => {
    const end = performance.now() + 1500;
    let quietest = 0;
    // The loop never yields, which blocks the page's main thread for 1.5 seconds, so the sound has
    // to keep playing without help from that thread.
    while (performance.now() < end) quietest = Math.min(quietest, loudness(tone));
    return quietest;
  }, TONE);

test('two people take the mic in turn and hear each other', async ({ browser, phones }) => {
  const omar = await phones.open(browser, 'Omar');
  const mona = await phones.open(browser, 'Mona');
  for (const [speaker, listener] of [
    [omar, mona],
    [mona, omar],
  ] as const) {
    expect(await isRecording(speaker)()).toBe(false);
    await speaker.evaluate(() => phone.takeMic());
    await expect.poll(hears(listener)).toBeGreaterThan(LOUD);
    // A single reading is enough, since the listener already hears the tone by now.
    expect(await hears(speaker)()).toBeLessThan(LOUD);

    await speaker.evaluate(() => phone.leaveMic());
    expect(await isRecording(speaker)()).toBe(false);
    await expect.poll(hears(listener)).toBeLessThan(LOUD);
  }
});

test('a muted microphone is silent, and busy pages are not', async ({ browser, phones }) => {
  const omar = await phones.open(browser, 'Omar');
  const mona = await phones.open(browser, 'Mona');
  await omar.evaluate(() => phone.takeMic());
  await expect.poll(hears(mona)).toBeGreaterThan(LOUD);
  // Both pages are blocked at the same time, but only the listener's reading counts.
  const [, quietest] = await Promise.all([quietestWhileBusy(omar), quietestWhileBusy(mona)]);
  expect(quietest).toBeGreaterThan(LOUD);

  await omar.evaluate(() => phone.mute(true));
  await expect.poll(hears(mona)).toBeLessThan(LOUD);
  await omar.evaluate(() => phone.mute(false));
  await expect.poll(hears(mona)).toBeGreaterThan(LOUD);
});
