/*
 * Drives the room chat in a browser page and checks how its lines look, react to taps and
 * disappear. Every test opens the home page and enters a room there. New lines come either from
 * the page's own textbox or from TestClient connections, which act as other users of the same
 * service. The locator helpers search the page again on every use, so they stay valid while lines
 * are added and removed. Clients that a test connects are disconnected at its end.
 */
import type { Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { enterAs, enterRoom, expect, openHome, test } from './app';

const chat = (page: Page) => page.getByRole('log').first();
/**
 * The filter matches part of a row's text, regardless of case. A text that also occurs in another
 * row, for example in a quotation, therefore matches both.
 */
const line = (page: Page, text: string) =>
  chat(page).getByRole('listitem').filter({ hasText: text });

/**
 * Returns right after the click without waiting for the line, so callers must use a retrying
 * expectation. It finds the button by its English name, which is why the Arabic test below presses
 * its own button.
 */
async function write(page: Page, text: string) {
  await page.getByRole('textbox').fill(text);
  await page.getByRole('button', { name: 'Send', exact: true }).click();
}

/** Taps the text of a line and chooses what to do with it. */
async function choose(page: Page, text: string, action: string) {
  // The text must match exactly one element, because a click on several matches fails. For
  // repeated texts, use first() as the test of the two equal lines does.
  await chat(page).getByText(text, { exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name: action, exact: true }).click();
}

test('photos, videos and stickers are shown in the chat, and stickers play there', async ({
  page,
  context,
  gateway,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Friends Majlis', 'Lina');
  await write(page, 'A photo, please');
  const photo = chat(page).getByRole('button', { name: 'Photo' });
  // The natural width is 0 until the picture has loaded, so the test polls it instead of reading
  // it once.
  const width = () =>
    photo.locator('img').evaluate((picture: HTMLImageElement) => picture.naturalWidth);
  await expect.poll(width).toBe(720);
  await photo.click();
  const shown = page.getByRole('dialog', { name: 'Photo' });
  await expect(shown.getByRole('img')).toBeVisible();
  // Going back must close the viewer and stay in the room, where the test continues to write.
  await page.goBack();
  await expect(shown).toBeHidden();

  await write(page, 'A sticker');
  const sticker = line(page, 'Tap it!');
  await sticker.getByRole('button', { name: /^Play sticker/ }).click();
  await expect(sticker.getByRole('button', { name: /^Pause/ })).toBeVisible();
  const video = chat(page).locator('video');
  const duration = () => video.evaluate((clip: HTMLVideoElement) => clip.duration);
  // The duration is NaN until the clip's metadata is loaded, hence the polling. With a precision
  // of 1, values less than 0.05 s away from 2 are accepted.
  await expect.poll(duration).toBeCloseTo(2, 1);
  // Nobody taps Pause, so the play button returns only when the clip stops by itself.
  await expect(sticker.getByRole('button', { name: /^Play sticker/ })).toBeVisible();
  // Enough new lines push the sticker out of the chat. Its video element must then be gone from
  // the document, not just scrolled out of view.
  for (let i = 0; i < 25; i++) await write(page, `line ${i}`);
  await expect(video).toHaveCount(0);

  await write(page, 'A video');
  // Starts waiting before the tap, since the event would be missed if the new page opened first.
  // Awaiting it here would block the test before the tap.
  const opened = context.waitForEvent('page');
  await line(page, 'A caravan').getByRole('button', { name: 'Video' }).click();
  const outside = await opened;
  // The video is loaded through the gateway, so that its host doesn't see the user's address.
  expect(new URL(outside.url()).origin).toBe(gateway.url);
  // A position above 0 shows that the clip is really playing, not only that it was loaded.
  await expect
    .poll(() => outside.locator('video').evaluate((clip: HTMLVideoElement) => clip.currentTime))
    .toBeGreaterThan(0);
});

test('a line can be copied, replied to, and deleted for the user or for everybody', async ({
  page,
  context,
  service,
}) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Lina');
  const other = await TestClient.enter(service, 'Ziad', '1003');
  // The lines are sent one after the other to fix their order. The text "two" is repeated on
  // purpose, to show that an action applies to one line and not to all lines with the same text.
  for (const text of ['one', 'two', 'two']) await other.request('CHAT_SEND', { text });
  await choose(page, 'one', 'Copy name & text');
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('Ziad: one');

  // A new line moves the other lines while the menu is open. The action must still apply to the tapped line.
  await chat(page).getByText('two', { exact: true }).first().click();
  await other.request('CHAT_SEND', { text: 'three' });
  await page.getByRole('dialog').getByRole('button', { name: 'Delete for me' }).click();
  // One of the two equal lines must remain. A count of 0 would mean deletion by text, and 2 would
  // mean that another line or none was deleted.
  await expect(chat(page).getByText('two', { exact: true })).toHaveCount(1);
  await expect(line(page, 'three')).toBeVisible();

  await choose(page, 'one', 'Reply');
  await expect(page.getByRole('textbox')).toBeFocused();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByRole('textbox')).toBeFocused();
  await choose(page, 'one', 'Reply');
  await write(page, 'my answer');
  // The quotation holds the sender's name and the text in separate elements, so their contents are
  // joined without a space: "Ziad" and "one".
  await expect(line(page, 'my answer').getByRole('blockquote')).toHaveText('Ziadone');

  await choose(page, 'my answer', 'Delete for everyone');
  // Waits until the deletion has reached the other user, which the page alone could not prove.
  await other.nextPush('CHAT_CONTROL_EVENT', ({ action }) => action === 'delete_public');
  await expect(line(page, 'my answer')).toHaveCount(0);
  await chat(page).getByText('three', { exact: true }).click();
  // Waits for the menu of the other user's line first. Otherwise the count of 0 below would also
  // hold while no menu is open yet.
  await expect(page.getByRole('button', { name: 'Copy text' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Delete for everyone' })).toHaveCount(0);
  await other.disconnect();
});

test('while the keyboard is open, a short chat does not jump just before a new line appears', async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await openHome(page, 'English');
  await enterRoom(page, 'Damascus Café', 'Lina');
  const first = chat(page).getByRole('listitem').first();
  await expect(first).toBeInViewport();
  // The lower height stands for the space that is left above the keyboard.
  await page.setViewportSize({ width: 390, height: 480 });
  await expect(first).toBeInViewport();
  // Deliberately not awaited: the loop in the page ends only when a second line exists, and that
  // line is written afterwards. The first line must still be the last one here, or the loop would
  // end at once with a shift of 0.
  const maxShift = first.evaluate(async (lineElement) => {
    const top = () => lineElement.getBoundingClientRect().top;
    const before = top();
    let lowest = before;
    while (!lineElement.nextElementSibling) {
      await new Promise(requestAnimationFrame);
      // The top coordinate grows downwards, so the maximum is the lowest position seen in any
      // frame.
      lowest = Math.max(lowest, top());
    }
    return lowest - before;
  });
  await write(page, 'Good evening');
  expect(await maxShift).toBeLessThan(1);
});

test('escaped characters are shown as plain text, however many times the server has escaped them', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Lina');
  const mona = await TestClient.enter(service, 'Mona', '1003');
  await mona.request('CHAT_SEND', { text: 'caf&eacute; don&#039;t &copyright; &#x202e;&amp;amp;' });
  await expect(line(page, "café don't &copyright; &amp;")).toBeVisible();
  await mona.disconnect();
});

test('the digit groups of a phone number keep their order in Arabic text', async ({ page }) => {
  await openHome(page, 'العربية');
  await enterRoom(page, 'شعر ونبط', 'بسمة');
  const numbers = [
    '050 123 4567',
    'رقمي 051-123-4567 اتصل',
    'رقمي: ٠٥٢ ١٢٣ ٤٥٦٧',
    '+966 53 123 4567',
  ];
  for (const text of numbers) {
    await page.getByRole('textbox').fill(text);
    await page.getByRole('button', { name: 'إرسال' }).click();
    const positions = await line(page, text).evaluate((row) => {
      const texts = document.createTreeWalker(row, NodeFilter.SHOW_TEXT);
      const found = [];
      while (texts.nextNode()) {
        const node = texts.currentNode as Text;
        // Finds groups of two or more digits in any script, so "050 123 4567" gives three. The
        // lookahead skips a time of day: digits before a colon, and digits in a text that ends
        // with one of the two Arabic letters for morning and evening.
        for (const { 0: group, index } of node.data.matchAll(/\p{Nd}{2,}(?!\p{Nd}*:|.*[صم]$)/gu)) {
          const range = document.createRange();
          range.setStart(node, index);
          range.setEnd(node, index + group.length);
          // Measures where the group is painted, because the order in the text says nothing about
          // the order on the screen.
          found.push(range.getBoundingClientRect().x);
        }
      }
      return found;
    });
    // Without this check, an empty or too short list would pass as sorted.
    expect(positions.length, text).toBeGreaterThan(2);
    // Sorts a copy, so that the measured order is compared with the ascending one, from left to
    // right.
    expect(positions, text).toEqual(positions.toSorted((one, other) => one - other));
  }
});

test('the header of an announcement says who can see it', async ({ page, service }) => {
  await openHome(page, 'English');
  await enterAs(page, 'Poetry Night', 'Karim', 'admin');
  const dalia = await TestClient.enterAs('master', service, '1003');
  const announce = (text: string, adminsOnly: boolean) =>
    dalia.request('CHAT_CONTROL', { action: 'announce_public', text, adminsOnly, popup: false });
  await announce('Meet at nine', true);
  await announce('Good evening', false);
  const head = (text: string) => line(page, text).getByRole('article').locator('header');
  await expect(head('Meet at nine')).toContainText('Admins only');
  await expect(head('Good evening')).toContainText('Public notice');
  await dalia.disconnect();
});

test("a sender's icon is loaded only once, and also shown next to their later lines", async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, 'Poetry Night', 'Lina');
  // Counting must start before Omar joins, or the first request for his icon could be missed.
  let fetched = 0;
  page.on('request', (request) => {
    if (request.url().endsWith('/us37.png')) fetched += 1;
  });
  const omar = await TestClient.connect(service);
  await omar.request('HELLO');
  await omar.request('AUTH', { nickname: 'Omar', guest: true, installId: 'his', icon: '37' });
  await omar.request('ROOM_JOIN', { roomNo: '1003' });
  const mona = await TestClient.enter(service, 'Mona', '1003');
  await expect(line(page, 'Omar')).toBeVisible();
  const iconBeside = async (text: string) => {
    await omar.request('CHAT_SEND', { text });
    await expect.poll(() => fetched).toBeGreaterThan(0);
    // Waits for all images, so that the screenshot is not taken while the icon is still loading.
    await page.waitForFunction(() => [...document.images].every(({ complete }) => complete));
    return line(page, text).locator('span').first().screenshot();
  };
  const first = await iconBeside('Good evening');
  for (let count = 1; count <= 40; count++) await mona.request('CHAT_SEND', { text: `${count}.` });
  await expect(line(page, 'Good evening')).toHaveCount(0);
  // Once the line with the icon is gone, garbage collection may drop a picture that nothing else
  // holds. Showing it again would then need a second request, which the last check would notice.
  await page.requestGC();
  // A screenshot without the icon would be much smaller.
  expect((await iconBeside('Good night')).length).toBeGreaterThan(first.length / 2);
  expect(fetched).toBe(1);
  await Promise.all([omar.disconnect(), mona.disconnect()]);
});
