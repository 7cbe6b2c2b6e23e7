/*
 * Records what live regions of the page would make a screen reader say, and compares it with what
 * happens in the room. `enter` brings the user into the room and starts `listen` in the page,
 * which collects phrases in an array there; the tests read that array again and again while
 * `TestClient` users or direct changes to the service's state cause events. As phrases are only
 * appended, the tests can check order and repetition as well as presence. Phrases from before
 * `listen` starts are missing.
 */
import type { Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { enterRoom, expect, memberOf, openHome, openLogin, openMenuOf, swipe, test } from './app';

/** Damascus Café */
const ROOM = '2001';

/** Enters the room, and gives what a screen reader says there by itself from then on. */
async function enter(page: Page, nickname: string) {
  await openHome(page, 'English');
  await enterRoom(page, 'Damascus Café', nickname);
  // Waits for the line about the user's own entry, so that it isn't recorded as something new.
  await expect(page.getByRole('log')).toContainText(nickname);
  // The handle refers to the live array in the page. Each `jsonValue` copies its present contents,
  // so later calls return longer lists.
  const said = await page.evaluateHandle(listen);
  return () => said.jsonValue();
}

/** Runs in the page. Of a region that comes with its words nobody says anything. */
function listen(): readonly string[] {
  const said: string[] = [];
  const wordsOf = (node: Node): string => {
    if (!(node instanceof Element)) return node.textContent ?? '';
    // Parts marked `off` inside a live region are left out. The space keeps words of neighbouring
    // elements from running together.
    return node.ariaLive === 'off' ? '' : [...node.childNodes].map(wordsOf).join(' ');
  };
  new MutationObserver((changes) => {
    for (const { target, addedNodes } of changes) {
      // The target is the parent that received nodes. A region inserted together with its text is
      // therefore not found from its own insertion, but later additions to it are. Text changed
      // inside an existing text node isn't observed, as only `childList` is.
      const region = (target as Element).closest('[aria-live], [role=status], [role=alert]');
      // `[aria-live]` matches `off`, too, so a silent region inside a live one is the closest and
      // silences its content.
      if (!region || region.ariaLive === 'off') continue;
      const words = [...addedNodes].map(wordsOf).join(' ');
      // U+2066 to U+2069 are invisible direction isolates, as used around names in mixed text.
      // Turning them and runs of whitespace into one space lets the tests compare plain strings.
      const plain = words.replace(/[\s\u2066-\u2069]+/g, ' ').trim();
      // Changes that only remove nodes give an empty string and are skipped.
      if (plain) said.push(plain);
    }
  }).observe(document.body, { subtree: true, childList: true });
  return said;
}

test('who writes privately is named wherever the user is, and never what they write', async ({
  page,
  service,
}) => {
  const said = await enter(page, 'Rima');
  const { nameId: toNameId } = memberOf(service, ROOM, 'Rima')!;
  const write = async (nickname: string) => {
    const writer = await TestClient.enter(service, nickname, ROOM);
    await writer.request('DM_SEND', { toNameId, text: 'a secret', clientMsgId: nickname });
  };
  await write('Adam');
  await expect.poll(said).toContain('Guest • Adam New private message');
  await page.getByRole('button', { name: 'Menu' }).tap();
  // An Arabic name in an English phrase: the words must keep their logical order. This time the
  // menu is open instead of the chat.
  await write('نورا');
  await expect.poll(said).toContain('Guest • نورا New private message');
  await page.getByRole('button', { name: 'Personal settings' }).tap();
  await write('Basil');
  await expect.poll(said).toContain('Guest • Basil New private message');
  // Joins everything said so far, so that the message text is looked for in all phrases, not just
  // in the three expected ones.
  expect((await said()).join()).not.toMatch(/secret|unread/);
});

test('the user hears of their own turn at the mic, and of its end once', async ({
  page,
  service,
}) => {
  const said = await enter(page, 'Rima');
  const adam = await TestClient.enter(service, 'Adam', ROOM);
  // Also keeps phrases ending in "Adam", so that one about his turn would break the exact lists
  // below.
  const ofMic = async () => (await said()).filter((words) => /mic|Adam$/i.test(words));
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).first().tap();

  // Adam takes the mic first; otherwise Rima's request would give her the turn without waiting.
  await adam.request('MIC_REQUEST', { roomNo: ROOM });
  await expect(page.getByRole('banner')).toContainText('Adam');
  await tap('Request mic');
  await expect.poll(ofMic).toEqual(['Waiting for mic']);
  await adam.request('MIC_LEAVE', { roomNo: ROOM });
  await expect.poll(ofMic).toEqual(['Waiting for mic', 'You are on mic now']);
  await tap('Lower mic');
  await expect.poll(ofMic).toHaveLength(3);

  // The mic is free now, so the request leads straight to her turn and adds one phrase, the
  // fourth.
  await tap('Request mic');
  await expect.poll(ofMic).toHaveLength(4);
  const end = 'Microphone time ended for Rima';
  // 3,600,000 ms are one hour. A tick with a time that far ahead ends the turn without a real
  // wait.
  service.state.room(ROOM).tick(Date.now() + 3_600_000);
  await expect.poll(ofMic).toContain(end);
  // So long it would take to be said a second time.
  await page.waitForTimeout(2000);
  // Skips the two phrases checked above. The exact list fails if "Mic lowered" is said in addition
  // to the end of the time.
  expect((await ofMic()).slice(2)).toEqual(['Mic lowered', 'You are on mic now', end]);

  await tap('Request mic');
  await expect.poll(ofMic).toHaveLength(6);
  // As when the room's settings for it change, of which the chat says nothing.
  service.state.room(ROOM).mic.clear();
  await expect
    .poll(async () => (await ofMic()).slice(5))
    .toEqual(['You are on mic now', 'Mic lowered']);
});

test('in a private conversation it is said who leaves and comes back, and what becomes of the connection', async ({
  page,
  context,
  service,
}) => {
  const said = await enter(page, 'Rima');
  const adam = await TestClient.enter(service, 'Adam', ROOM);
  await (await openMenuOf(page, 'Adam')).getByText('New private message').tap();
  // Takes the latest phrase about Adam, since the same words return later in the test.
  const ofAdam = async () => (await said()).findLast((words) => words.startsWith('Adam'));
  await adam.end();
  await expect.poll(ofAdam).toBe('Adam left the room');
  const write = async (text: string) => {
    await page.getByRole('textbox').fill(text);
    await page.getByRole('button', { name: 'Send' }).tap();
  };
  await write('Gone?');
  // The peer is gone, so the user must hear that the message hasn't been sent.
  await expect.poll(async () => (await said()).join()).toContain('Not sent yet');
  const back = await TestClient.enter(service, 'Adam', ROOM);
  await expect.poll(ofAdam).toBe('Adam joined the room');

  const ofConnection = async () => (await said()).filter((words) => /connect/i.test(words));
  await context.setOffline(true);
  await expect.poll(ofConnection).toHaveLength(1);
  await write('Are you there?');
  await expect.poll(ofConnection).toHaveLength(2);
  // Rima's connection is ended on the service before Adam leaves, so that his leaving falls into
  // the time she is cut off.
  memberOf(service, ROOM, 'Rima')!.disconnect!();
  await back.end();
  await context.setOffline(false);
  await expect.poll(ofConnection).toContain('Reconnected');
  // Of what has happened meanwhile the room's chat tells nothing.
  await expect.poll(ofAdam).toBe('Adam left the room');
  await page.getByRole('button', { name: 'Menu' }).tap();
  await page.getByText('Exit room').tap();
  await page.getByRole('button', { name: 'Leave' }).tap();
  await expect(page.getByRole('button', { name: /^All/ })).toBeVisible();
  // Leaving the room herself must not add another phrase about Adam.
  expect(await ofAdam()).toBe('Adam left the room');
});

test('a warning is said once, though it stands in the chat, too', async ({ page, service }) => {
  const said = await enter(page, 'Rima');
  const { nameId: targetNameId } = memberOf(service, ROOM, 'Rima')!;
  service.state.room(ROOM).push('USER_WARNING_EVENT', { targetNameId, message: 'Be kind' });
  await expect(page.getByRole('button', { name: /Be kind$/ })).toBeVisible();
  // Leaves time for a second announcement before counting.
  await page.waitForTimeout(500);
  expect((await said()).filter((words) => words.includes('Be kind'))).toHaveLength(1);
});

test('of two dialogs that come up at once, the upper one is found', async ({ page, service }) => {
  await enter(page, 'Rima');
  const { nameId: toNameId } = memberOf(service, ROOM, 'Rima')!;
  const adam = await TestClient.enter(service, 'Adam', ROOM);
  const game = { roomNo: ROOM, kind: 'xo', config: {} };
  const { gameId } = (await adam.request('GAME_CREATE', game)).data;
  const { inviteId } = (await adam.request('INVITE_CREATE', { kind: 'game', gameId })).data;

  // Typing holds both dialogs back, so that they come up together afterwards.
  await page.getByRole('textbox').pressSequentially('Both wait for the end of this');
  const announcement = { action: 'announce_public', text: 'Party', popup: true };
  service.state.room(ROOM).push('CHAT_CONTROL_EVENT', announcement);
  await adam.request('INVITE_SEND', { inviteId, toNameId });
  // The CSS selector counts both dialogs in the DOM. `getByRole` below skips those hidden from
  // assistive technology, so it finds a button only if a dialog is still exposed.
  await expect(page.locator('[role=dialog]')).toHaveCount(2);
  // Either may have come first.
  await expect(page.getByRole('dialog').getByRole('button').first()).toBeVisible();
});

test('new lines are said without their times, also to who writes where older ones are in sight', async ({
  page,
  service,
}) => {
  const said = await enter(page, 'Rima');
  const ziad = await TestClient.enter(service, 'Ziad', ROOM);
  const write = (text: string) => ziad.request('CHAT_SEND', { text });
  // Each line is awaited before the next, which keeps them in order and makes the chat long enough
  // to scroll.
  for (let i = 1; i <= 40; i++) await write(`line ${i}`);
  await expect.poll(said).toContain('Ziad line 40');

  // Older ones come back into sight when the keyboard closes.
  await page.setViewportSize({ width: 390, height: 400 });
  await write('line 41');
  await expect.poll(said).toContain('Ziad line 41');
  await page.setViewportSize({ width: 390, height: 844 });
  await page.waitForTimeout(1000);
  // If lines that reappear counted as new, one of them would be last here.
  expect((await said()).at(-1)).toBe('Ziad line 41');

  const chat = page.getByRole('log');
  // So near to the end the view follows.
  await chat.evaluate((log) => log.scrollBy(0, -60));
  await write('line 42');
  await expect.poll(said).toContain('Ziad line 42');
  const newest = page.getByRole('button', { name: 'Newest messages' });
  // Swiping down moves towards older lines. One swipe may not go far enough, so it is repeated
  // until the button shows.
  await expect(async () => {
    await swipe(page, [200, 300], [200, 700]);
    await expect(newest).toBeVisible({ timeout: 1000 });
  }).toPass();
  await write('to readers');
  // While the user reads older lines, the button's label is said instead of the new line.
  await expect.poll(said).toContain('Newest messages');
  await page.getByRole('textbox').focus();
  await page.waitForTimeout(1000);
  // Remembered to prove that a new line is said to a writer without moving the view.
  const place = await chat.evaluate(({ scrollTop }) => scrollTop);
  await write('to writers');
  await expect.poll(said).toContain('Ziad to writers');
  expect(await said()).not.toContain('Ziad to readers');
  expect(await chat.evaluate(({ scrollTop }) => scrollTop)).toBe(place);

  // Elsewhere they don't follow the chat.
  await page.getByRole('button', { name: /^Users/ }).tap();
  await page.getByRole('searchbox').focus();
  await write('to searchers');
  await page.waitForTimeout(1000);
  expect(await said()).not.toContain('Ziad to searchers');

  // What has been said isn't news any more for who then comes back to the end.
  await page.getByRole('button', { name: /^Users/ }).tap();
  await chat.evaluate((log) => log.scrollBy(0, -1500));
  await page.getByRole('textbox').focus();
  for (let i = 1; i <= 6; i++) await write(`more ${i}`);
  await expect.poll(said).toContain('Ziad more 6');
  // Sending a message of one's own leads back to the end, where "more 6" comes into view after it
  // has already been said.
  await page.getByRole('textbox').fill('Me, too');
  await page.getByRole('button', { name: 'Send' }).tap();
  await expect.poll(said).toContain('Rima Me, too');
  expect((await said()).filter((words) => words === 'Ziad more 6')).toHaveLength(1);
});

test('a search tells how much it finds, and a refusal its reason with its name', async ({
  page,
}) => {
  await openHome(page, 'English');
  // `listen` is started directly, as the search is on the home page and no room is entered.
  const heard = await page.evaluateHandle(listen);
  const search = page.getByRole('searchbox');
  await search.fill('no such room');
  await expect.poll(() => heard.jsonValue()).toContain('No results');
  await search.fill('Café');
  await expect.poll(() => heard.jsonValue()).toContain('Rooms: 1');

  const login = await openLogin(page, 'Damascus Café', 'Dalia');
  await login.getByRole('button', { name: 'Registered' }).click();
  await login.getByRole('textbox', { name: 'Password (name)' }).fill('wrong');
  await login.getByRole('textbox', { name: 'Password (name)' }).press('Enter');
  const refusal = page.getByRole('dialog', { name: 'Server reply' });
  // The description is what a screen reader reads along with the dialog's name, so the reason must
  // be linked to the dialog and not merely be visible in it.
  await expect(refusal).toHaveAccessibleDescription(/password/i);
});
