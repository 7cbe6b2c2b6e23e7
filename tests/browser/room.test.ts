/*
 * Plays through a stay in a chat room: public and private messages, lost connections, closed
 * rooms, requests at the door, moderation and leaving. The page under test enters through the
 * login dialog, while other people are a second browser context or a `TestClient`, which talks to
 * the service without a browser. Room settings are changed directly in the service's state. Where
 * the server learns of something with a delay, the tests poll its member list before they go on.
 */
import type { Browser, Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { enterAs, expect, goBack, memberOf, openHome, openLogin, test, tr } from './app';

const ROOM = '1003';

/**
 * Enters without a password and waits for the chat, so that callers can write at once. Returning
 * the page lets a test name each phone in the same line.
 */
async function enter(page: Page, nickname: string): Promise<Page> {
  await openHome(page, 'English');
  const login = await openLogin(page, 'Poetry Night', nickname);
  await login.getByRole('button', { name: 'Enter' }).click();
  await expect(page.getByRole('log', { name: 'Room chat' })).toBeVisible();
  return page;
}

/** Opens a second phone, which shares no data with the first one. */
async function otherPhone(browser: Browser, url: string): Promise<Page> {
  return (await browser.newContext({ baseURL: url })).newPage();
}

/**
 * Finds the field by its role alone, so exactly one may be on the screen. The text therefore goes
 * to whatever is open, the room or a private conversation.
 */
async function write(page: Page, text: string): Promise<void> {
  await page.getByRole('textbox').fill(text);
  await page.getByRole('button', { name: 'Send' }).click();
}

const chat = (page: Page) => page.getByRole('log', { name: 'Room chat' });

test('two phones exchange public and private messages', async ({ page, browser, baseURL }) => {
  const lina = await enter(page, 'Lina');
  const layla = await enter(await otherPhone(browser, baseURL!), 'ليلى');
  // The tags have to arrive as visible text. If the page treated them as markup, they would be
  // missing from the text content, and the check below would fail.
  await write(lina, 'Hello <b>everybody</b>');
  await write(layla, 'أهلاً لينا');
  for (const phone of [lina, layla]) {
    await expect(chat(phone)).toContainText('Hello <b>everybody</b>');
    await expect(chat(phone)).toContainText('أهلاً لينا');
  }

  await lina.getByRole('button', { name: /^Users/ }).click();
  await lina.getByRole('complementary').getByRole('button', { name: 'ليلى' }).click();
  await lina.getByRole('button', { name: 'New private message' }).click();
  await write(lina, 'only for you');
  await layla.getByRole('button', { name: /^Private 1/ }).click();
  await layla.getByRole('region', { name: 'Private chats' }).getByText('Lina').click();
  const conversation = layla.getByRole('log', { name: 'Private Lina' });
  await expect(conversation).toContainText('only for you');
  await write(layla, 'سر');
  await expect(lina.getByRole('log', { name: 'Private ليلى' })).toContainText('سر');

  await lina.goBack();
  await expect(chat(lina)).toContainText('أهلاً لينا');
  // The public message is checked first, so that the missing private one isn't just due to a chat
  // that is still empty.
  await expect(chat(lina)).not.toContainText('only for you');
});

test('a lost connection is shown, and the room continues after the reconnect', async ({
  page,
  service,
}) => {
  await enter(page, 'Heron');
  const lost = page.getByRole('region', { name: 'Connection lost' });
  await page.context().setOffline(true);
  memberOf(service, ROOM, 'Heron')?.disconnect?.();
  await expect(lost).toBeVisible();
  // Going online before the server has removed the member would test something else: here, the
  // page has to enter the room anew.
  await expect.poll(() => memberOf(service, ROOM, 'Heron')).toBeUndefined();

  await page.context().setOffline(false);
  await expect(lost).toBeHidden();
  await write(page, 'back again');
  await expect(chat(page)).toContainText('back again');
  // One line for the whole interruption, however many attempts the page needed.
  await expect(chat(page).getByText('Reconnected')).toHaveCount(1);
});

test('a user who can’t return to a closed room sees the reason, and enters when it opens', async ({
  page,
  service,
}) => {
  await enter(page, 'Heron');
  const room = service.state.room(ROOM);
  // The parameters are named like the settings, so that they can be passed on as they are. In this
  // test, '1' closes the room, '2' lets a moderator decide about each visitor, and '0' opens it.
  const lock = (room_look_set: string, room_look_msg: string) =>
    room.changeSettings('advanced', { room_look_set, room_look_msg });
  // Whoever is inside when the room is closed can return.
  await page.context().setOffline(true);
  memberOf(service, ROOM, 'Heron')?.disconnect?.();
  await expect.poll(() => memberOf(service, ROOM, 'Heron')).toBeUndefined();
  lock('1', 'Back at eight');
  await page.context().setOffline(false);
  const outside = page.getByRole('region', { name: tr('err_not_in_room') });
  await expect(outside).toContainText('Back at eight');

  // Dalia can enter the closed room with the password of her name. She has to be inside before the
  // retry, to receive the request.
  const moderator = await TestClient.enter(service, 'Dalia', ROOM, { namePassword: 'master' });
  lock('2', 'Dalia opens the door');
  await outside.getByRole('button', { name: 'Retry' }).click();
  const atDoor = page.getByRole('region', { name: 'Waiting for approval' });
  await expect(atDoor).toContainText('Dalia opens the door');
  lock('0', '');
  const { requestId } = (await moderator.nextPush('ROOM_GATE_REQUEST')).data;
  await moderator.request('ROOM_GATE_DECIDE', { requestId, action: 'accept' });
  await expect(atDoor).toBeHidden();
  await write(page, 'back again');
  await expect(chat(page)).toContainText('back again');
  await moderator.disconnect();
});

test('all canceled door requests share one line, which lists the names after a tap', async ({
  page,
  service,
}) => {
  service.state.room(ROOM).settings.change('advanced', { room_look_set: '2' });
  await openHome(page, 'English');
  await enterAs(page, 'Poetry Night', 'Dalia', 'master');
  // The line's text after each of the guests has canceled.
  const lines = [
    tr('door_ended_for', { name: 'Heron' }),
    tr('door_ended_for_many', { name: 'Stork', count: 1 }),
    tr('door_ended_for_many', { name: 'Finch', count: 2 }),
  ].map((text) => chat(page).getByRole('listitem').filter({ hasText: text }));
  // After Heron has canceled, only the first line may exist, after Stork only the second, and
  // after Finch only the third. The count is the number of the others: with three names, Finch is
  // named and 2 are counted.
  for (const [place, nickname] of ['Heron', 'Stork', 'Finch'].entries()) {
    const visitor = await TestClient.enter(service, nickname, ROOM);
    // The request has to be shown before it is canceled, or there would be nothing to end. The
    // pattern allows for spaces, quotes and similar characters between the name and the next word.
    await expect(chat(page)).toContainText(new RegExp(`${nickname}\\W+wants`));
    await visitor.disconnect();
    for (const [other, line] of lines.entries()) {
      // Checking the other lines for absence shows that the line is replaced, not followed by
      // another one.
      await expect(line).toHaveCount(other === place ? 1 : 0);
    }
  }
  const ended = lines[2]!;
  await expect(ended).not.toContainText('Heron');
  await ended.click();
  await expect(ended).toContainText(/Heron.+Stork.+Finch/);
  await ended.click();
  await expect(ended).not.toContainText('Heron');
});

test('a door request that moves up ignores taps meant for the request that was there before', async ({
  page,
  service,
}) => {
  service.state.room(ROOM).settings.change('advanced', { room_look_set: '2' });
  await openHome(page, 'English');
  await enterAs(page, 'Poetry Night', 'Dalia', 'master');
  const heron = await TestClient.enter(service, 'Heron', ROOM);
  const stork = await TestClient.enter(service, 'Stork', ROOM);
  await page.getByRole('button', { name: 'Door requests' }).click();
  const sheet = page.getByRole('dialog', { name: 'Door requests' });
  // Names match by substring, so without a nickname this finds the buttons of all requests.
  const accept = (name = '') => sheet.getByRole('button', { name: `Accept ${name}` });
  await expect(accept()).toHaveCount(2);
  // The sheet moves while it opens, so a position measured before its animations have finished
  // would be wrong.
  await sheet.evaluate((risen) => Promise.all(risen.getAnimations().map((one) => one.finished)));
  const place = await accept('Heron').boundingBox();
  const finch = await TestClient.enter(service, 'Finch', ROOM);
  await expect(accept()).toHaveCount(3);
  // A new request is added below the others, so Heron's button stays where it was.
  expect(await accept('Heron').boundingBox()).toEqual(place);

  /**
   * The elements that a tap would hit at the position of Heron's button and at the sheet's upper edge,
   * right after Heron has left and 1 s later.
   */
  const reachableElements = await accept('Heron').evaluateHandle((button) => {
    // Both points are fixed while Heron's request is still there. The second one is 5 px below the
    // sheet's upper edge, where the page behind appears once the sheet gets lower.
    const { x, y } = button.getBoundingClientRect();
    const edge = button.closest('[role=dialog]')!.getBoundingClientRect().top + 5;
    const elementsAtPoints = () => [
      document.elementFromPoint(x + 20, y + 20)?.closest('button')?.ariaLabel,
      document.elementFromPoint(x, edge)?.closest('[role=dialog]') !== null,
    ];
    const list = button.closest('ul')!;
    // The observer is called right after the list has changed, before the user could tap again, so
    // the first measurement shows the moment in which a tap would be misdirected.
    const gone = new Promise((next) =>
      new MutationObserver(next).observe(list, { childList: true }),
    );
    const results = gone.then(async () => {
      const first = elementsAtPoints();
      await new Promise((later) => setTimeout(later, 1000));
      return [first, elementsAtPoints()];
    });
    // The promise is wrapped in an object, because a bare one would be awaited by
    // `evaluateHandle`. The test would then wait for Heron to leave, which happens only after this
    // call.
    return { results };
  });
  await heron.disconnect();
  // Right after the change, no button can be hit at Heron's old place, and the sheet still covers
  // its old upper edge. A second later, Stork's button has moved there and accepts taps, and the
  // sheet has become lower.
  expect(await reachableElements.evaluate(({ results }) => results)).toEqual([
    [undefined, true],
    ['Accept Stork', false],
  ]);
  await finch.disconnect();
  await stork.disconnect();
  await expect(sheet.getByRole('listitem')).toHaveCount(0);
});

test('a rejected message returns to the text field with the reason', async ({ page, service }) => {
  await enter(page, 'Stork');
  const moderator = await TestClient.enter(service, 'Dalia', ROOM, { namePassword: 'master' });
  const targetNameId = memberOf(service, ROOM, 'Stork')?.nameId;
  // The mute has to be in force before the page writes, so that the server rejects the message.
  await moderator.request('ROOM_MOD', { action: 'mute', targetNameId });
  await write(page, 'May I?');
  await expect(page.getByText('Not sent')).toBeVisible();
  await expect(page.getByRole('textbox')).toHaveValue('May I?');
  // The message may not stay in the chat as well, or the user would see it both as sent and as
  // returned.
  await expect(chat(page)).not.toContainText('May I?');
  await moderator.disconnect();
});

test('a kicked user is notified, and can only read the chat or leave', async ({
  page,
  service,
}) => {
  await enter(page, 'Wigeon');
  const moderator = await TestClient.enter(service, 'Dalia', ROOM, { namePassword: 'master' });
  const targetNameId = memberOf(service, ROOM, 'Wigeon')?.nameId;
  await moderator.request('ROOM_MOD', { action: 'kick', targetNameId });
  await expect(page.getByText('You have been removed from the room')).toBeVisible();
  await expect(page.getByRole('textbox')).toHaveCount(0);
  // The app doesn't ask for confirmation, since the user has nothing to lose.
  await page.getByRole('main').getByRole('button', { name: 'Leave' }).click();
  await expect(page.getByRole('main', { name: 'Rooms' })).toBeVisible();
  await moderator.disconnect();
});

test('the back key closes the member list first, then asks before leaving the room', async ({
  page,
  service,
}) => {
  await enter(page, 'Plover');
  const members = page.getByRole('complementary', { name: 'Users' });
  await page.getByRole('button', { name: /^Users/ }).click();
  await expect(members).toBeVisible();
  await page.goBack();
  await expect(members).toBeHidden();

  const question = page.getByRole('dialog', { name: 'Confirm exit' });
  await goBack(page);
  await question.getByRole('button', { name: 'Stay' }).click();
  await expect(question).toBeHidden();
  // Nothing should have changed, so one look is enough. After leaving, the last check has to poll,
  // since the server hears of it later than the screen.
  expect(memberOf(service, ROOM, 'Plover')).toBeDefined();

  await goBack(page);
  await question.getByRole('button', { name: 'Leave' }).click();
  await expect(page.getByRole('main', { name: 'Rooms' })).toBeVisible();
  await expect.poll(() => memberOf(service, ROOM, 'Plover')).toBeUndefined();
});
