/*
 * Tests reading and writing in the chat: replies, private conversations, smiles, long texts and
 * above all the scroll position. The page under test belongs to one user, while the other people
 * are mostly `TestClient` objects that send requests directly to the service. The scrolling tests
 * first bring the list to a known position, then add lines or resize the page, and compare what is
 * visible. Some replace functions in the page or measure inside it, where timing matters.
 */
import type { Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { ar } from '../../src/i18n/ar';
import { enterRoom, expect, memberOf, openHome, swipe, test, tr } from './app';

const timeline = (page: Page) => page.getByRole('log').first();

/**
 * The two room names belong to the same room, so users with different languages meet there.
 * Returns when the chat is visible, so callers can send or measure at once.
 */
async function enter(page: Page, nickname: string, language: 'English' | 'العربية' = 'English') {
  await openHome(page, language);
  await enterRoom(page, language === 'English' ? 'Poetry Night' : 'شعر ونبط', nickname);
  await expect(timeline(page)).toBeVisible();
}

test('a reply quotes its message, and a private conversation shows when the peer is typing', async ({
  page,
  browser,
  baseURL,
}) => {
  await enter(page, 'بسمة', 'العربية');
  // A separate context gives Omar his own storage and session.
  const omar = await (await browser.newContext({ baseURL })).newPage();
  await enter(omar, 'Omar');
  await page.getByRole('textbox').fill('من يحفظ المعلقات؟');
  await page.getByRole('button', { name: 'إرسال' }).click();

  const question = timeline(omar).getByRole('listitem').filter({ hasText: 'المعلقات' });
  await question.getByRole('button', { name: 'بسمة' }).click();
  // The dot before the name matches one extra character that precedes it in the title.
  const options = omar.getByRole('dialog', { name: /^Message options • .بسمة/ });
  await options.getByRole('button', { name: 'Reply' }).click();
  const answered = omar.getByRole('region', { name: 'Reply' });
  await expect(answered).toContainText('من يحفظ المعلقات؟');
  await expect(omar.getByRole('textbox')).toBeFocused();
  await omar.getByRole('textbox').fill('I do :)');
  await omar.getByRole('button', { name: 'Send' }).click();
  await expect(answered).toBeHidden();
  const answer = timeline(page).getByRole('listitem').filter({ hasText: 'I do' });
  // The quote consists of the sender and the text, which are joined here without a space.
  await expect(answer.getByRole('blockquote')).toHaveText('بسمةمن يحفظ المعلقات؟');
  // The typed ":)" arrives as an image, labelled in the language of the reader rather than that of
  // the writer.
  await expect(answer.getByRole('img', { name: 'ابتسامة', exact: true })).toBeVisible();

  await omar.getByRole('button', { name: /^Users/ }).click();
  await omar.getByRole('complementary').getByRole('button', { name: 'بسمة' }).click();
  await omar.getByRole('button', { name: 'New private message' }).click();
  await omar.getByRole('textbox').fill('one');
  await omar.getByRole('button', { name: 'Send' }).click();
  await page.getByRole('button', { name: 'محادثة خاصة واحدة غير مقروءة' }).click();
  await page.getByRole('main').getByRole('button', { name: /Omar/ }).first().click();
  const typing = page.getByText(ar.typing_now as string);
  // The notification caused by "one" must have expired first, so that the indicator seen below can
  // be put down to the new typing.
  await expect(typing).toBeHidden();
  // Types slowly: "one" has caused a typing notification, and the next one is sent at least 1.2 s later.
  await omar.getByRole('textbox').pressSequentially('two three', { delay: 200 });
  // Nine characters with 200 ms for each take about 1.8 s, which is longer than the 1.2 s between
  // notifications.
  await expect(typing).toBeVisible();
});

test('smiles are inserted at the cursor, and the back key closes only their panel', async ({
  page,
}) => {
  await enter(page, 'Nada');
  const field = page.getByRole('textbox');
  await field.fill('ab');
  // Puts the cursor between "a" and "b", so the smiles must land in the middle and not at the end.
  await field.press('ArrowLeft');
  await page.getByRole('button', { name: 'Classic animated smiles' }).click();
  const panel = page.getByRole('region', { name: 'Classic animated smiles' });
  await panel.getByRole('button', { name: 'kissing with a smile' }).click();
  await panel.getByRole('button', { name: 'slight smile' }).click();
  await expect(field).toHaveValue('a:12.:5.b');
  // Removes the whole code ":5." in front of the cursor, not just its last character.
  await panel.getByRole('button', { name: 'Delete' }).click();
  await expect(field).toHaveValue('a:12.b');
  await panel.getByRole('button', { name: 'Recent' }).click();
  // Both smiles used above have names that end in "smile". The deleted one still counts as recent.
  await expect(panel.getByRole('button', { name: /smile$/ })).toHaveCount(2);
  // The text field keeps the width that it has while the keyboard is open.
  await expect(page.getByRole('button', { name: 'More', exact: true })).toBeHidden();

  await page.goBack();
  await expect(panel).toBeHidden();
  await page.getByRole('button', { name: 'Classic animated smiles' }).click();
  // Tapping the field is the second way to close the panel, and must leave the focus in the field.
  await field.click();
  await expect(panel).toBeHidden();
  await expect(field).toBeFocused();
  await field.fill('');
  await expect(page.getByRole('button', { name: 'Send' })).toBeDisabled();
});

test('swiping on the strip of private conversations does not open the member list', async ({
  page,
  service,
}) => {
  await enter(page, 'Rima');
  const { nameId: toNameId } = memberOf(service, '1003', 'Rima')!;
  const names = ['Adam', 'Basil', 'Camil', 'Dunya', 'Emad'];
  // `Promise.all` keeps the order of the names, so `others[4]` is Emad whoever enters first.
  const others = await Promise.all(names.map((name) => TestClient.enter(service, name, '1003')));
  const strip = page.getByRole('navigation', { name: 'Private inbox' });
  for (const [place, other] of others.entries()) {
    await other.request('DM_SEND', { toNameId, text: 'Hi', clientMsgId: `dm-${place}` });
    // Waits for the button before the next message is sent, which fixes the order of the
    // conversations in the strip.
    await expect(strip.getByRole('button', { name: names[place] })).toHaveCount(1);
  }
  const { y, height } = (await strip.boundingBox())!;
  const hidden = strip.getByRole('button').last();
  // Makes sure that the strip overflows; otherwise the swipes below would prove nothing.
  await expect(hidden).not.toBeInViewport();
  for (let time = 0; time < 3; time++) {
    // Drags 260 pixels to the left along the middle of the strip. Several swipes are made because
    // one may not reach its end.
    await swipe(page, [300, y + height / 2], [40, y + height / 2]);
  }
  await expect(hidden).toBeInViewport({ ratio: 1 });
  // The chat is still fully in place, so the gesture has moved the strip and not the screen around
  // it.
  await expect(page.getByRole('log')).toBeInViewport({ ratio: 1 });

  // The list of conversations keeps its order, but opens scrolled to the unread ones.
  await page.getByRole('button', { name: '5 unread private conversations' }).click();
  const list = page.getByRole('region', { name: 'Private chats' });
  await expect(list.getByRole('button', { name: /^Unread.*Emad/ })).toBeInViewport();
  await list.getByRole('button', { name: 'Back to public chat' }).click();
  await others[4]!.request('DM_SEND', { toNameId, text: 'News', clientMsgId: 'dm-5' });
  // With so little height the list cannot show everything, so Emad's conversation at its end is
  // visible only if the list has scrolled to it.
  await page.setViewportSize({ width: 360, height: 320 });
  await page.getByRole('button', { name: /unread private conversation/ }).click();
  await expect(list.getByRole('button', { name: /Emad.*News/ })).toBeInViewport({ ratio: 1 });
  await Promise.all(others.map((other) => other.disconnect()));
});

test('the chat scrolls to new lines, unless the user is reading older ones', async ({
  page,
  service,
}) => {
  await enter(page, 'Huda');
  const writer = await TestClient.enter(service, 'Ziad', '1003');
  const line = (text: string) => timeline(page).getByText(text, { exact: true });
  const say = (text: string) => writer.request('CHAT_SEND', { text });
  // Each line is awaited before the next, so they arrive in numerical order.
  for (let i = 1; i <= 40; i++) await say(`line ${i}`);
  await expect(line('line 40')).toBeInViewport({ ratio: 1 });
  // Takes away height, as an on-screen keyboard does. The newest line has to stay visible at the
  // bottom.
  await page.setViewportSize({ width: 390, height: 500 });
  await expect(line('line 40')).toBeInViewport({ ratio: 1 });
  await say('line 41');
  await expect(line('line 41')).toBeInViewport({ ratio: 1 });
  await page.setViewportSize({ width: 390, height: 844 });
  await expect(line('line 30')).toBeInViewport({ ratio: 1 });

  // The wheel acts on whatever is under the mouse, so the mouse must be over the chat.
  await timeline(page).hover();
  await page.mouse.wheel(0, -1000);
  const toEnd = page.getByRole('button', { name: 'Newest messages' });
  await expect(toEnd).toBeVisible();
  const lineBeingRead = line('line 25');
  // In the centre, the line is far enough from both edges to stay visible if the position is kept.
  await lineBeingRead.evaluate((text) => text.scrollIntoView({ block: 'center' }));
  const place = await lineBeingRead.boundingBox();
  await say('line 42');
  // Opening the private conversations removes the chat from the page, as the count of 0 confirms.
  // The second click brings it back, and the earlier position has to be restored.
  await page.getByRole('button', { name: /^Private/ }).click();
  await expect(page.getByRole('log')).toHaveCount(0);
  await page.getByRole('button', { name: /^Private/ }).click();
  await expect(lineBeingRead).toBeInViewport({ ratio: 1 });
  // A precision of -0.5 allows a difference of 10^0.5 / 2, which is about 1.6 pixels, so rounding
  // does not matter.
  expect((await lineBeingRead.boundingBox())?.y).toBeCloseTo(place?.y ?? 0, -0.5);

  await toEnd.click();
  await expect(line('line 42')).toBeInViewport({ ratio: 1 });
  await expect(toEnd).toBeHidden();
  await writer.disconnect();
});

test('the chat keeps up with many long lines in quick succession', async ({ page, service }) => {
  await enter(page, 'Huda');
  // Simulates a Chromium bug on busy phones: a smooth scroll may end after a later jump, and undo that.
  await timeline(page).evaluate((log) => {
    const scrollTo = log.scrollTo.bind(log);
    // The end position of the previous scroll if that was smooth, otherwise null.
    let late: number | null = null;
    // Uses the original `scrollTo`, so the simulated jump is not itself recorded as a scroll by
    // the page.
    const endLate = (top: number) => {
      scrollTo({ top, behavior: 'instant' });
      log.dispatchEvent(new Event('scroll'));
    };
    log.scrollTo = (options?: ScrollToOptions | number) => {
      scrollTo(options as ScrollToOptions);
      // Repeats the old target one frame after the new scroll. With a scroll height of 2000 and a
      // visible height of 500, a smooth scroll stores 1500, and the next call is followed by a
      // jump back to 1500. `bind` fixes that value before `late` is overwritten below.
      if (late !== null) requestAnimationFrame(endLate.bind(null, late));
      const isSmooth = typeof options === 'object' && options.behavior === 'smooth';
      late = isSmooth ? log.scrollHeight - log.clientHeight : null;
    };
  });
  const writer = await TestClient.enter(service, 'Ziad', '1003');
  // The length goes from 0 to 36 repetitions and starts again after seven lines, so the heights of
  // neighbouring lines differ.
  for (let i = 1; i <= 60; i++) {
    await writer.request('CHAT_SEND', {
      text: `line ${i} ${'كلام كثير جدا '.repeat((i % 7) * 6)}`,
    });
  }
  await writer.request('CHAT_SEND', { text: 'the last one' });
  await expect(timeline(page).getByText('the last one')).toBeInViewport({ ratio: 1 });
  await expect(page.getByRole('button', { name: 'Newest messages' })).toBeHidden();

  // The buttons that expand long texts are added last, when the list already has the
  // height that it had before the newest line.
  for (let i = 1; i <= 25; i++) {
    await writer.request('CHAT_SEND', { text: `long ${i} ${'كلام كثير جدا '.repeat(60)}` });
    // The space after the number keeps "long 1 " from also matching "long 10".
    await expect(timeline(page).getByText(`long ${i} `)).toBeVisible();
  }
  const openLast = timeline(page)
    .getByRole('button', { name: tr('show_whole_text') })
    .last();
  // The button is at the bottom of the newest line, so it is fully visible only if the list
  // scrolled again after the button was added.
  await expect(openLast).toBeInViewport({ ratio: 1 });
  await writer.disconnect();
});

test('a long text is cut off to fit on the screen until the user opens it', async ({
  page,
  service,
}) => {
  await enter(page, 'Huda');
  const writer = await TestClient.enter(service, 'Ziad', '1003');
  // 600 emoji linked by joiners, without a space where the line could wrap. They must not widen
  // the list, which is checked below.
  await writer.request('CHAT_SEND', { text: `${'👩‍'.repeat(600)}` });
  // 700 line breaks make a text that is far taller than the screen.
  await writer.request('CHAT_SEND', { text: `first${'\nx'.repeat(700)}` });
  const long = timeline(page).getByRole('listitem').filter({ hasText: 'first' });
  const open = long.getByRole('button', { name: tr('show_whole_text') });
  await expect(open).toBeInViewport({ ratio: 1 });
  expect((await long.boundingBox())?.height).toBeLessThan(600);
  // The width that sticks out sideways; 0 means that nothing can be scrolled horizontally.
  const width = () =>
    timeline(page).evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth);
  expect(await width()).toBe(0);
  await open.click();
  // The height is polled because the text grows only after the click has been handled.
  await expect.poll(async () => (await long.boundingBox())?.height).toBeGreaterThan(5000);
  await writer.disconnect();
});

test('a user who has scrolled to the end of a long text can scroll back up', async ({
  page,
  service,
}) => {
  await enter(page, 'Huda');
  const writer = await TestClient.enter(service, 'Ziad', '1003');
  await writer.request('CHAT_SEND', { text: `first${'\nx'.repeat(40)}` });
  await timeline(page)
    .getByRole('button', { name: tr('show_whole_text') })
    .click();
  const distanceToEnd = () =>
    timeline(page).evaluate((log) => log.scrollHeight - log.scrollTop - log.clientHeight);
  // Opening the text makes it grow downwards, and the list must not jump to its new end.
  await expect.poll(distanceToEnd).toBeGreaterThan(200);
  await timeline(page).hover();
  // More than the remaining distance, so the list stops exactly at the end.
  await page.mouse.wheel(0, 2000);
  await expect.poll(distanceToEnd).toBe(0);
  await page.mouse.wheel(0, -130);
  // The wheel moved 130 pixels up. If the list pulled the user back to the newest line, the
  // distance would return to 0.
  await expect.poll(distanceToEnd).toBeGreaterThan(100);
  await writer.disconnect();
});

test('rendering older lines does not move the visible ones', async ({ page, service }) => {
  // If the Arabic font arrived during the test, it would wrap the text differently.
  await page.route('**/*.woff2', (route) => route.abort());
  await enter(page, 'Huda');
  const writer = await TestClient.enter(service, 'Ziad', '1003');
  for (let i = 1; i <= 150; i++) {
    await writer.request('CHAT_SEND', { text: `line ${i} ${'كلام كثير '.repeat((i % 7) * 3)}` });
  }
  await expect(timeline(page).getByText('line 150')).toBeInViewport();
  // The loop runs inside the page, so that no round trip to the test lies between scrolling and
  // measuring.
  const shifts = await timeline(page).evaluate(async (log) => {
    const nextFrame = () => new Promise((done) => setTimeout(done, 100));
    const shifts = new Set<number>();
    // Waits until the scroll to the newest line has ended. On a busy machine it can pause on the way.
    const isAtEnd = () => log.scrollHeight - log.clientHeight - log.scrollTop < 1;
    // Starting from -1 forces at least one wait. The loop then ends when two readings 100 ms apart
    // are equal and the list is at its end.
    for (let top = -1; top !== log.scrollTop || !isAtEnd(); await nextFrame()) top = log.scrollTop;
    // Stopping at 600 leaves room for a full step of 300, so the top of the list cannot shorten
    // one.
    while (log.scrollTop > 600) {
      const { top, height } = log.getBoundingClientRect();
      // Picks the line a quarter of the way down, which stays in view when it moves down by 300
      // pixels.
      const visibleLine = document.elementFromPoint(200, top + height / 4)?.closest('li');
      const before = visibleLine?.getBoundingClientRect().top ?? 0;
      log.scrollBy(0, -300);
      await nextFrame();
      // The line should move by exactly the scrolled distance. If older lines became 20 pixels
      // taller above it without compensation, 320 would be added to the set.
      shifts.add(Math.round((visibleLine?.getBoundingClientRect().top ?? 0) - before));
    }
    return [...shifts];
  });
  // A single value means that all steps were equal; an empty list, from a chat that was too short
  // to scroll, fails as well.
  expect(shifts).toEqual([300]);
  await writer.disconnect();
});

test('with a hardware keyboard, Enter sends and Shift+Enter inserts a line break', async ({
  browser,
  baseURL,
}) => {
  // Overrides the touch settings, because the meaning of Enter depends on the kind of device.
  const page = await browser.newPage({ baseURL, isMobile: false, hasTouch: false });
  await enter(page, 'Wael');
  const field = page.getByRole('textbox');
  await field.pressSequentially('one');
  await field.press('Shift+Enter');
  await field.pressSequentially('two');
  await field.press('Enter');
  await expect(field).toHaveValue('');
  for (const line of ['one', 'two']) {
    await expect(timeline(page).getByText(line, { exact: true })).toBeVisible();
  }
});
