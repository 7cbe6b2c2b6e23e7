/*
 * Tests what happens when somebody has the same room open in two tabs of one browser and moves it
 * back and forth. One tab holds the room, while the other shows a notice with a button to take it
 * over. The second tab logs in with the same nickname, and continueIn then performs each move and
 * waits until it is complete. Other participants stay in the room throughout, so that messages,
 * calls and pictures can be checked from their side as well.
 */
import type { BrowserContext, Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { enterRoom, expect, memberOf, openLogin, openMenuOf, test, tr } from './app';
import { expectPicture, openPhone, roomWindow } from './video_windows';

declare global {
  /** The tracks of all microphones and cameras that the page has opened. */
  var tracks: MediaStreamTrack[];
}

const ROOM = '1003';

const tap = (tab: Page, name: string) =>
  tab.getByRole('button', { name, exact: true }).first().tap();
const chat = (tab: Page) => tab.getByRole('log');
const elsewhere = (tab: Page) => tab.getByRole('region', { name: tr('room_elsewhere_title') });

/** Takes over the room in this tab from another one. */
async function continueIn(tab: Page) {
  // Browsers slow down pages in the background, so the tab is brought to the front before it is
  // used.
  await tab.bringToFront();
  await tap(tab, 'Continue here');
  await expect(elsewhere(tab)).toBeHidden();
  await expect(tab.getByRole('textbox')).toBeVisible();
}

/**
 * The new page shares its storage with the first tab because both belong to one context. It is
 * returned before it has the room, so callers go on with continueIn.
 */
async function openSecondTab(context: BrowserContext, nickname: string): Promise<Page> {
  const tab = await context.newPage();
  await tab.goto('/');
  const login = await openLogin(tab, 'Poetry Night', nickname);
  await login.getByRole('button', { name: 'Enter' }).click();
  return tab;
}

async function talkTo(tab: Page, nickname: string) {
  const menu = await openMenuOf(tab, nickname);
  await menu.getByRole('button', { name: 'New private message' }).tap();
}

test('a private conversation can move between tabs without losing or repeating messages', async ({
  browser,
  baseURL,
  service,
}) => {
  const first = await openPhone(browser, baseURL!, 'Egret');
  const omar = await TestClient.enter(service, 'Omar', ROOM);
  const { nameId } = memberOf(service, ROOM, 'Egret')!;
  await talkTo(first, 'Omar');
  await first.getByRole('textbox').fill('half a sentence');

  let isOver = false;
  const sentTexts: string[] = [];
  // Runs alongside the moves between tabs, so messages arrive at every stage of them. It is
  // awaited only after isOver is set, and from then on the list of sent texts is final.
  const sending = (async () => {
    while (!isOver) {
      // The number is also the text's index in sentTexts, which the check at the end relies on.
      const text = `message ${sentTexts.length}`;
      sentTexts.push(text);
      await omar.request('DM_SEND', { toNameId: nameId, text });
      // The app requests up to 50 messages at a time. On a busy machine, the rest would arrive
      // too late to be sorted.
      do await first.waitForTimeout(20);
      while (!isOver && service.state.privateMessages.waitingFor(nameId, 50).length === 50);
    }
  })();
  const second = await openSecondTab(first.context(), 'Egret');
  await continueIn(second);
  // There is no text field, since this tab couldn't save the text.
  await expect(elsewhere(first)).toBeVisible();
  await expect(first.getByRole('textbox')).toHaveCount(0);
  // The room ends up in the first tab, where the unfinished sentence was typed.
  for (const tab of [first, second, first]) await continueIn(tab);
  isOver = true;
  await sending;

  await expect(chat(first).getByText(sentTexts.at(-1)!, { exact: true })).toBeVisible();
  await chat(first).hover();
  // Only the visible lines are rendered.
  for (let top = sentTexts.length; top > 0; ) {
    // Reads the chat upwards from the newest message. If the first rendered line is message 37,
    // the following ones must be 38, 39 and so on, so a lost, repeated or misplaced message breaks
    // the comparison. The loop ends once message 0 is at the top.
    const lines = await chat(first).getByRole('listitem').allInnerTexts();
    const texts = lines.flatMap((line) => line.match(/message \d+/) ?? []);
    top = sentTexts.indexOf(texts[0]!);
    expect(texts).toEqual(sentTexts.slice(top, top + texts.length));
    await first.mouse.wheel(0, -300);
    await first.waitForTimeout(100);
  }
  await expect(first.getByRole('textbox')).toHaveValue('half a sentence');
  await omar.disconnect();
});

test('a tab whose room was continued in another tab says so, and keeps the messages received there', async ({
  browser,
  baseURL,
  service,
}) => {
  const first = await openPhone(browser, baseURL!, 'Heron');
  const omar = await TestClient.enter(service, 'Omar', ROOM);
  const write = async (text: string) => {
    await omar.request('DM_SEND', { toNameId: memberOf(service, ROOM, 'Heron')!.nameId, text });
    // Waits for the delivery, so that each message has reached the tab that holds the room at that
    // moment.
    await omar.nextPush('DM_CONTROL_EVENT', ({ action }) => action === 'delivered');
  };
  await write('one');
  const second = await openSecondTab(first.context(), 'Heron');
  await continueIn(second);
  await expect(elsewhere(first)).toBeVisible();
  await write('two');
  await second.close();
  await expect(first.getByRole('region', { name: tr('err_not_in_room') })).toBeVisible();
  await tap(first, 'Leave');
  await enterRoom(first, 'Poetry Night', 'Heron');
  await first.getByRole('button', { name: /^1 unread private/ }).tap();
  await first.getByRole('main').getByRole('button', { name: /Omar/ }).first().tap();
  // A list of texts also fixes the number of items: exactly these two, in this order.
  await expect(chat(first).getByRole('listitem')).toContainText(['one', 'two']);
  await omar.disconnect();
});

/** The number of microphones and cameras that the page has open. */
const liveDevices = (tab: Page) => () =>
  tab.evaluate(() => globalThis.tracks.filter(({ readyState }) => readyState === 'live').length);

test('when a room moves to another tab, the old tab closes its microphone and camera, and a call continues', async ({
  browser,
  baseURL,
}) => {
  test.slow();
  const badr = await openPhone(browser, baseURL!, 'Badr');
  const first = await openPhone(browser, baseURL!, 'Anna');
  const call = (tab: Page) => roomWindow(tab, /^Video call/);
  const watchDevices = () => {
    globalThis.tracks = [];
    const media = navigator.mediaDevices;
    // Without bind, the browser's function would lose its object and throw when called.
    const open = media.getUserMedia.bind(media);
    media.getUserMedia = async (constraints) => {
      const stream = await open(constraints);
      globalThis.tracks.push(...stream.getTracks());
      return stream;
    };
  };
  // Changes the page that is already open. The init script on the next line does the same for
  // pages loaded later, such as the second tab.
  await first.evaluate(watchDevices);
  await first.context().addInitScript(watchDevices);
  await tap(first, 'More');
  await tap(first, 'Start camera');
  await expectPicture(first, 'My camera');
  const second = await openSecondTab(first.context(), 'Anna');
  await continueIn(second);
  await expect(roomWindow(first, 'My camera')).toBeHidden();
  await expect.poll(liveDevices(first)).toBe(0);

  await talkTo(second, 'Badr');
  await tap(second, 'Video call');
  await badr.getByRole('dialog').getByRole('button', { name: 'Accept' }).tap();
  await expect(call(second)).toContainText(/\d\d:\d\d/);
  await tap(second, 'Mic');
  // The call moves to the first tab and back. Each time the old tab must release its devices,
  // while the new one keeps the call running and the microphone muted.
  for (const [from, to] of [
    [second, first],
    [first, second],
  ] as const) {
    await continueIn(to);
    await expect.poll(liveDevices(from)).toBe(0);
    await expect(call(from)).toBeHidden();
    await expect(call(to)).toContainText(/\d\d:\d\d/);
    await expect(call(to).getByText('Muted', { exact: true })).toBeVisible();
    await expectPicture(badr, /^Video call/);
  }
  await tap(second, 'End');
  await expect(call(badr)).toBeHidden();
  await continueIn(first);
  // A hidden window passes the check at once, so the pause leaves time for a call that wrongly
  // came back to appear.
  await first.waitForTimeout(2000);
  await expect(call(first)).toBeHidden();
});
