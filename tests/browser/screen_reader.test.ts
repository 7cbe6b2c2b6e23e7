/*
 * Checks which announcements a screen reader user would get from the page's live regions, and
 * which dialogs and descriptions are exposed to assistive technology. Inside the page, `listen`
 * observes the DOM and appends each announcement to an array; `enter` starts it once the user is
 * in the room and returns a function that reads the array. The tests then cause events through
 * `TestClient` users or through the service's state, and poll the array until the expected text
 * appears. To show that something is not announced, they wait for a while first and then read it
 * once.
 */
import type { Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import { enterRoom, expect, memberOf, openHome, openLogin, openMenuOf, swipe, test } from './app';

/** Damascus Café */
const ROOM = '2001';

/** Enters the room. Returns a function for everything that a screen reader has announced there since then. */
async function enter(page: Page, nickname: string) {
  await openHome(page, 'English');
  await enterRoom(page, 'Damascus Café', nickname);
  // The user's own entry must be in the chat before recording starts, or it could become the first
  // announcement.
  await expect(page.getByRole('log')).toContainText(nickname);
  const announced = await page.evaluateHandle(listen);
  // The array stays in the page and keeps growing; each call fetches a fresh copy. A reload of the
  // page would end the recording.
  return () => announced.jsonValue();
}

/**
 * Runs in the page: records changes of live regions. Regions that already contain text when they are added
 * aren't announced.
 */
function listen(): readonly string[] {
  // Playwright sends this function to the page as source text, so it can't use anything declared
  // outside it.
  const announced: string[] = [];
  const textOf = (node: Node): string => {
    if (!(node instanceof Element)) return node.textContent ?? '';
    // Descends through the added nodes and drops each subtree marked `off`, even within a live
    // region. Joining with spaces separates the texts of adjacent elements; surplus spaces are
    // removed below.
    return node.ariaLive === 'off' ? '' : [...node.childNodes].map(textOf).join(' ');
  };
  new MutationObserver((changes) => {
    for (const { target, addedNodes } of changes) {
      // Searches upwards from the element whose children changed. An inserted region is an added
      // node and not the target, so its initial text doesn't count unless a region around it is
      // live.
      const region = (target as Element).closest('[aria-live], [role=status], [role=alert]');
      // The nearest region decides: within one marked `off`, nothing is recorded even if an outer
      // one is live.
      if (!region || region.ariaLive === 'off') continue;
      const text = [...addedNodes].map(textOf).join(' ');
      // Direction isolates (U+2066 to U+2069) can't be seen in a failure message but would make
      // equal-looking texts differ. They are collapsed with whitespace into single spaces.
      const plain = text.replace(/[\s\u2066-\u2069]+/g, ' ').trim();
      // Removed nodes also trigger the observer, but without added nodes the text is empty.
      if (plain) announced.push(plain);
    }
  }).observe(document.body, { subtree: true, childList: true });
  return announced;
}

test('the sender of a private message is announced on every screen, but not its text', async ({
  page,
  service,
}) => {
  const announced = await enter(page, 'Rima');
  const { nameId: toNameId } = memberOf(service, ROOM, 'Rima')!;
  const write = async (nickname: string) => {
    const writer = await TestClient.enter(service, nickname, ROOM);
    // The nickname doubles as the client's message ID, which keeps the IDs of the three writers
    // distinct.
    await writer.request('DM_SEND', { toNameId, text: 'a secret', clientMsgId: nickname });
  };
  await write('Adam');
  await expect.poll(announced).toContain('Guest • Adam New private message');
  // The three messages arrive on different screens: the chat, the menu and the personal settings.
  await page.getByRole('button', { name: 'Menu' }).tap();
  await write('نورا');
  await expect.poll(announced).toContain('Guest • نورا New private message');
  await page.getByRole('button', { name: 'Personal settings' }).tap();
  await write('Basil');
  await expect.poll(announced).toContain('Guest • Basil New private message');
  // Checked over all announcements together, so that neither the message text nor an unread count
  // may slip into one of them.
  expect((await announced()).join()).not.toMatch(/secret|unread/);
});

test('the start and the end of the user’s mic turn are announced once', async ({
  page,
  service,
}) => {
  const announced = await enter(page, 'Rima');
  const adam = await TestClient.enter(service, 'Adam', ROOM);
  const micAnnouncements = async () =>
    (await announced()).filter((text) => /mic|Adam$/i.test(text));
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).first().tap();

  // With Adam on the mic, Rima has to queue, which produces "Waiting for mic" before her turn.
  await adam.request('MIC_REQUEST', { roomNo: ROOM });
  await expect(page.getByRole('banner')).toContainText('Adam');
  await tap('Request mic');
  await expect.poll(micAnnouncements).toEqual(['Waiting for mic']);
  await adam.request('MIC_LEAVE', { roomNo: ROOM });
  await expect.poll(micAnnouncements).toEqual(['Waiting for mic', 'You are on mic now']);
  await tap('Lower mic');
  // Only the number is checked here; the text follows in the comparison from index 2 on.
  await expect.poll(micAnnouncements).toHaveLength(3);

  await tap('Request mic');
  await expect.poll(micAnnouncements).toHaveLength(4);
  const end = 'Microphone time ended for Rima';
  // Moves the room's clock one hour ahead (3,600,000 ms) for this tick, which ends the turn by
  // timeout.
  service.state.room(ROOM).tick(Date.now() + 3_600_000);
  await expect.poll(micAnnouncements).toContain(end);
  // A second announcement would come within this time.
  await page.waitForTimeout(2000);
  // Indexes 0 and 1 were compared above. A timeout must be announced by its own text alone,
  // without a further "Mic lowered".
  expect((await micAnnouncements()).slice(2)).toEqual(['Mic lowered', 'You are on mic now', end]);

  await tap('Request mic');
  await expect.poll(micAnnouncements).toHaveLength(6);
  // Simulates a change of the room's mic settings, which isn't reported in the chat.
  service.state.room(ROOM).mic.clear();
  await expect
    .poll(async () => (await micAnnouncements()).slice(5))
    .toEqual(['You are on mic now', 'Mic lowered']);
});

test('a private conversation announces when the peer leaves or returns, and when the connection changes', async ({
  page,
  context,
  service,
}) => {
  const announced = await enter(page, 'Rima');
  const adam = await TestClient.enter(service, 'Adam', ROOM);
  await (await openMenuOf(page, 'Adam')).getByText('New private message').tap();
  // Only the latest announcement about Adam matters, because he leaves and returns more than once.
  const lastAboutAdam = async () => (await announced()).findLast((text) => text.startsWith('Adam'));
  await adam.disconnect();
  await expect.poll(lastAboutAdam).toBe('Adam left the room');
  const write = async (text: string) => {
    await page.getByRole('textbox').fill(text);
    await page.getByRole('button', { name: 'Send' }).tap();
  };
  await write('Gone?');
  await expect.poll(async () => (await announced()).join()).toContain('Not sent yet');
  // A new client with the same nickname stands for Adam's return; the open conversation must
  // recognize him.
  const back = await TestClient.enter(service, 'Adam', ROOM);
  await expect.poll(lastAboutAdam).toBe('Adam joined the room');

  const connectionAnnouncements = async () =>
    (await announced()).filter((text) => /connect/i.test(text));
  await context.setOffline(true);
  // The pattern fits the loss of the connection as well as "Reconnected", so the counts show each
  // change once.
  await expect.poll(connectionAnnouncements).toHaveLength(1);
  await write('Are you there?');
  await expect.poll(connectionAnnouncements).toHaveLength(2);
  // Comes before Adam's exit: Rima must have no connection when he leaves, so that she can learn
  // of it only after reconnecting.
  memberOf(service, ROOM, 'Rima')!.disconnect!();
  await back.disconnect();
  await context.setOffline(false);
  await expect.poll(connectionAnnouncements).toContain('Reconnected');
  // The room's chat doesn't report what has happened while the user was offline.
  await expect.poll(lastAboutAdam).toBe('Adam left the room');
  await page.getByRole('button', { name: 'Menu' }).tap();
  await page.getByText('Exit room').tap();
  await page.getByRole('button', { name: 'Leave' }).tap();
  await expect(page.getByRole('button', { name: /^All/ })).toBeVisible();
  // The array outlives the room screen, so an announcement caused by leaving would still be found
  // here.
  expect(await lastAboutAdam()).toBe('Adam left the room');
});

test('a warning is announced only once, although it is also a line in the chat', async ({
  page,
  service,
}) => {
  const announced = await enter(page, 'Rima');
  const { nameId: targetNameId } = memberOf(service, ROOM, 'Rima')!;
  service.state.room(ROOM).push('USER_WARNING_EVENT', { targetNameId, message: 'Be kind' });
  await expect(page.getByRole('button', { name: /Be kind$/ })).toBeVisible();
  // Without this pause, a second announcement that comes slightly later would be missed by the
  // count.
  await page.waitForTimeout(500);
  // Matches by part of the text, as other words may surround the warning.
  expect((await announced()).filter((text) => text.includes('Be kind'))).toHaveLength(1);
});

test('if two dialogs open at the same time, screen readers can use the one on top', async ({
  page,
  service,
}) => {
  await enter(page, 'Rima');
  const { nameId: toNameId } = memberOf(service, ROOM, 'Rima')!;
  const adam = await TestClient.enter(service, 'Adam', ROOM);
  const game = { roomNo: ROOM, kind: 'xo', config: {} };
  const { gameId } = (await adam.request('GAME_CREATE', game)).data;
  // The invitation is prepared here but sent only after the announcement, while the user is still
  // busy typing.
  const { inviteId } = (await adam.request('INVITE_CREATE', { kind: 'game', gameId })).data;

  // Neither dialog opens during typing. Both become due when it ends, which is how they come to
  // open together.
  await page.getByRole('textbox').pressSequentially('Both wait for the end of this');
  const announcement = { action: 'announce_public', text: 'Party', popup: true };
  service.state.room(ROOM).push('CHAT_CONTROL_EVENT', announcement);
  await adam.request('INVITE_SEND', { inviteId, toNameId });
  // Counts elements by attribute, whether exposed or not. The role query that follows ignores
  // hidden ones and would find nothing if each dialog hid the other.
  await expect(page.locator('[role=dialog]')).toHaveCount(2);
  // Either of the two dialogs may be on top.
  await expect(page.getByRole('dialog').getByRole('button').first()).toBeVisible();
});

test('new lines are announced without their times, even while the user is typing with older lines in view', async ({
  page,
  service,
}) => {
  const announced = await enter(page, 'Rima');
  const ziad = await TestClient.enter(service, 'Ziad', ROOM);
  const write = (text: string) => ziad.request('CHAT_SEND', { text });
  // Forty lines overflow the screen, which the scrolling below depends on.
  for (let i = 1; i <= 40; i++) await write(`line ${i}`);
  await expect.poll(announced).toContain('Ziad line 40');

  // Older lines become visible again when the keyboard closes.
  await page.setViewportSize({ width: 390, height: 400 });
  await write('line 41');
  await expect.poll(announced).toContain('Ziad line 41');
  await page.setViewportSize({ width: 390, height: 844 });
  await page.waitForTimeout(1000);
  expect((await announced()).at(-1)).toBe('Ziad line 41');

  const chat = page.getByRole('log');
  // The chat still scrolls to new lines if it is this close to the end.
  await chat.evaluate((log) => log.scrollBy(0, -60));
  await write('line 42');
  await expect.poll(announced).toContain('Ziad line 42');
  const newest = page.getByRole('button', { name: 'Newest messages' });
  // Retries the whole block, because a single swipe towards older lines may be too short to bring
  // up the button.
  await expect(async () => {
    await swipe(page, [200, 300], [200, 700]);
    await expect(newest).toBeVisible({ timeout: 1000 });
  }).toPass();
  await write('to readers');
  // Away from the end and without focus in the text field, the user is told that there are newer
  // messages, but not their text.
  await expect.poll(announced).toContain('Newest messages');
  // From here on the user counts as writing, so new lines are announced although the end isn't in
  // view.
  await page.getByRole('textbox').focus();
  await page.waitForTimeout(1000);
  const place = await chat.evaluate(({ scrollTop }) => scrollTop);
  await write('to writers');
  await expect.poll(announced).toContain('Ziad to writers');
  // The line that came while reading isn't announced later, when the focus moves to the text
  // field.
  expect(await announced()).not.toContain('Ziad to readers');
  // An unchanged scroll position shows that announcing a line doesn't pull the user away from the
  // older ones.
  expect(await chat.evaluate(({ scrollTop }) => scrollTop)).toBe(place);

  // New lines aren't announced while another text field has the focus.
  await page.getByRole('button', { name: /^Users/ }).tap();
  await page.getByRole('searchbox').focus();
  await write('to searchers');
  await page.waitForTimeout(1000);
  expect(await announced()).not.toContain('Ziad to searchers');

  // Lines that were announced aren't announced again when the user returns to the end.
  await page.getByRole('button', { name: /^Users/ }).tap();
  // Far from the end again, the six lines are announced because the text field has the focus.
  await chat.evaluate((log) => log.scrollBy(0, -1500));
  await page.getByRole('textbox').focus();
  for (let i = 1; i <= 6; i++) await write(`more ${i}`);
  await expect.poll(announced).toContain('Ziad more 6');
  await page.getByRole('textbox').fill('Me, too');
  await page.getByRole('button', { name: 'Send' }).tap();
  await expect.poll(announced).toContain('Rima Me, too');
  // Sending a message has brought the user back to the end. An exact comparison finds "more 6"
  // once, from the time it arrived.
  expect((await announced()).filter((text) => text === 'Ziad more 6')).toHaveLength(1);
});

test('a search announces the number of results, and an error dialog announces the reason', async ({
  page,
}) => {
  await openHome(page, 'English');
  const announcements = await page.evaluateHandle(listen);
  const search = page.getByRole('searchbox');
  await search.fill('no such room');
  // A search without a match has its own text instead of a count of zero.
  await expect.poll(() => announcements.jsonValue()).toContain('No results');
  await search.fill('Café');
  await expect.poll(() => announcements.jsonValue()).toContain('Rooms: 1');

  const login = await openLogin(page, 'Damascus Café', 'Dalia');
  await login.getByRole('button', { name: 'Registered' }).click();
  await login.getByRole('textbox', { name: 'Password (name)' }).fill('wrong');
  await login.getByRole('textbox', { name: 'Password (name)' }).press('Enter');
  const refusal = page.getByRole('dialog', { name: 'Server reply' });
  // The reason has to be the dialog's accessible description, since the name "Server reply" alone
  // doesn't tell what went wrong.
  await expect(refusal).toHaveAccessibleDescription(/password/i);
});
