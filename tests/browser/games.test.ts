/*
 * Plays the games of a room in real browser pages and checks what the participants see. Three
 * kinds of actors work together: pages that tap the interface, TestClient connections that send
 * requests directly, and the service, whose state the tests read and drive in their own process. A
 * test enters a room, opens the games, and then lets the participants act, waiting each time until
 * the effect shows up before it goes on. Shared games run through the service, while the
 * single-player ones have to survive a reload of the page.
 */
import type { Page } from '@playwright/test';
import { TestClient } from '../../service/test_client';
import {
  enterAs,
  enterRoom,
  expect,
  goBack,
  memberOf,
  openHome,
  reload,
  test,
  tr,
  waitUntilBack,
} from './app';

const ROOM = 'Damascus Café';
const ROOM_NUMBER = '2001';

/**
 * Walks through the menus one button after the other, since each tap may open the view that
 * contains the next button. Without a path, it stops at the list of games. The callers' patterns
 * are anchored only at the start, so a button may have more text after its title.
 */
async function openGames(page: Page, ...path: RegExp[]) {
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('button', { name: 'Games' }).click();
  for (const name of path) await page.getByRole('button', { name }).click();
}

/**
 * The exact match applies to strings only; Playwright ignores it for a regular expression. So '50'
 * doesn't match a button named '150', while /^Bot/ matches any name that starts with it.
 */
const tap = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).click();

test('two players and a bot finish a game of Ludo in front of a spectator, despite lost connections', async ({
  page,
  browser,
  baseURL,
  service,
}) => {
  test.setTimeout(180_000);
  // Reads the wallets anew on each call and adds them up. Coins may pass from one of the two
  // accounts to the other, but the sum has to be the same at the end as before the game.
  const coins = () =>
    [102, 104].reduce((sum, id) => sum + service.state.accounts.ownerOf(id)!.wallet.coins, 0);
  // Must be read before the game is created, since a stake that has already been paid would be
  // missing from the sum.
  const before = coins();
  const openLudo = (phone: Page) => openGames(phone, /^Ludo V2/, /^Online V2/);
  // A page that is created directly from the browser gets its own context, so the friend and the
  // first player don't share any storage.
  const friend = await browser.newPage({ baseURL });
  await openHome(friend, 'English');
  // The friend has the room's chat open when she is invited.
  await enterAs(friend, ROOM, 'نورة', 'member');
  await openHome(page, 'English');
  await enterAs(page, ROOM, 'Dalia', 'master');
  await openLudo(page);

  await tap(page, '4 players');
  await tap(page, '1 bot');
  await tap(page, '50');
  await page.getByText(tr('ludo_create_classic', { seats: 4 })).click();
  await tap(page, 'Invite');
  // The search is limited to the dialog, because the name could also label a button in the room
  // behind it.
  await page.getByRole('dialog').getByRole('button', { name: 'نورة' }).click();
  await expect(friend.getByText(tr('ludo_invitation_stake', { stake: 50 }))).toBeVisible();
  await tap(friend, 'Enter');
  const hint = friend.getByText(tr('ludo_ready_hint'));
  await expect(hint).toBeVisible();
  await tap(friend, 'Ready');
  // The hidden hint shows that the friend's tap has taken effect. Only then does the other player
  // get ready, so the order of the two is fixed.
  await expect(hint).toBeHidden();
  await tap(page, 'Ready');
  // The click waits until the button is enabled, so no separate check is needed that the game has
  // started and that it is this player's turn.
  await tap(page, 'Roll the dice');
  await expect(friend.getByText(/Dice [1-6]/)).toBeVisible();

  const viewer = await browser.newPage({ baseURL });
  await openHome(viewer, 'English');
  await enterRoom(viewer, ROOM, 'Heron');
  await openLudo(viewer);
  // One seat has stayed free, but the game has started.
  await expect(viewer.getByRole('button', { name: 'Full' })).toBeDisabled();
  await tap(viewer, 'Watch');
  await expect(viewer.getByRole('button', { name: 'Only watching' })).toBeDisabled();
  // Seen from the player's page, not the viewer's, so the count proves that the service has told
  // the others. The exact match keeps 'Watching: 1' from matching 'Watching: 10'.
  const watching = (count: number) => page.getByText(`Watching: ${count}`, { exact: true });
  await expect(watching(1)).toBeVisible();

  // The viewer loses the connection for a while, but the table stays open.
  await viewer.context().setOffline(true);
  // Being offline prevents a new connection, but needn't close one that is already open, so the
  // service's end is closed too. The page must be offline first, or it could reconnect before the
  // count of 0 is seen.
  memberOf(service, ROOM_NUMBER, 'Heron')?.disconnect?.();
  await expect(watching(0)).toBeVisible();
  await viewer.context().setOffline(false);
  await expect(watching(1)).toBeVisible();

  // The friend closes the page and opens it again. Her seat is still
  // reserved, and the table opens automatically.
  const isOffline = page.getByRole('listitem').getByText('Offline', { exact: true });
  await friend.goto('about:blank');
  // Waits until the service has noticed the loss. Otherwise the friend could be back before anyone
  // saw her as offline, and the return would not be tested.
  await expect(isOffline).toBeVisible();
  await friend.goto('/');
  // Nobody logs in again here. The page has to return to the room by itself, and the visible chat
  // shows that it has.
  await expect(friend.getByRole('log', { name: 'Room chat' })).toBeVisible();
  await openLudo(friend);
  // The message depends on whether the service has already noticed the return.
  const isBack = friend
    .getByText(tr('ludo_resumed'))
    .or(friend.getByText(tr('ludo_resumed_after_loss')));
  await expect(isBack).toBeVisible();
  await expect(isOffline).toBeHidden();

  await tap(page, 'Auto');
  await tap(friend, 'Auto');
  // Both players have to be on automatic before the loop below, since a seat that waits for a tap
  // would stop the game.
  await expect(page.getByRole('listitem').getByText('Ready • Auto')).toHaveCount(2);
  // Advances the games by hand instead of waiting for real time to pass. The loop doesn't yield,
  // so it runs through in one go. The number of beats is an upper limit, and those left over after
  // the end must not disturb the result.
  for (let beat = 0; beat < 5000; beat += 1) service.state.games.tick(Date.now());
  for (const phone of [page, friend, viewer]) {
    await expect(phone.getByText(/^Winner: /)).toBeVisible();
  }
  expect(coins()).toBe(before);
});

test('a game of backgammon can be played to the end', async ({ page, service }) => {
  test.setTimeout(180_000);
  await openHome(page, 'English');
  await enterAs(page, ROOM, 'Karim', 'admin');
  await openGames(page, /^Kestro Online/);
  await tap(page, /^Backgammon/);
  // The optional character before the letter leaves room for an invisible one, such as a mark for
  // the text direction.
  await expect(page.getByText(/^Waiting for the other player • You: \W?A/)).toBeVisible();

  const other = await TestClient.enter(service, 'Other', ROOM_NUMBER);
  const { games } = (await other.request('GAME_HUB')).data;
  // Picks the backgammon table from all games in the reply. If there is none, destructuring the
  // undefined result fails the test right here.
  const { gameId } = games.find(({ kind }: { kind: string }) => kind === 'bg');
  // Holds the latest known state of the board. It starts with the reply to joining, and the loop
  // replaces it after each move.
  let game = (await other.request('GAME_JOIN', { gameId })).data.state.bg;
  // A live region, so that screen readers announce the winner.
  const winner = page.locator('[aria-live=polite]', { hasText: /^Winner: / });
  // While a game is running, a reset needs a confirmation. Cancelling must leave the game as it
  // is, since the loop below continues with the state from joining.
  await tap(page, 'Reset the board');
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  const buttonPositions = new Set<number>();
  // Plays both sides: A by tapping in the browser, and the opponent through the client. Each pass
  // performs one action and then waits for the push that reports it, so the turn, the phase and
  // the legal moves are current when the next pass reads them.
  while (!game.winnerNameId) {
    if (game.turn === 'A') {
      const pass = page.getByRole('button', { name: 'Pass' });
      // Recorded at each turn of A, whether the button is enabled or not. A set keeps equal values
      // only once, so it has a single entry at the end if the button has stayed in place.
      buttonPositions.add(await pass.evaluate((button) => (button as HTMLElement).offsetTop));
      // Any action that the board offers: a roll, a legal move, or a pass.
      await page
        .getByRole('button', { name: /^(Roll|Pass)$| → / })
        .and(page.locator(':enabled'))
        .first()
        .click();
    } else {
      // Takes the first legal move, whatever it is, since the game only has to end. With an empty
      // list, `step` is undefined and the player passes.
      const [step] = game.legal;
      // Actions use numbers where the state uses words: the bar becomes -1 and bearing off becomes
      // 24. A step from 'bar' to 20 is thus sent as from -1 to 20, and one from 3 to 'off' as from
      // 3 to 24.
      const from = step?.from === 'bar' ? -1 : step?.from;
      const to = step?.to === 'off' ? 24 : step?.to;
      const move = step ? { type: 'bg_move', from, to } : { type: 'bg_pass', reason: 'manual' };
      // The roll comes first: in this phase, the move computed above is ignored.
      const action = game.phase === 'await_roll' ? { type: 'bg_roll' } : move;
      await other.request('GAME_ACTION', { gameId, action });
    }
    game = (await other.nextPush('GAME_EVENT', ({ type }) => type === 'move')).data.game.state.bg;
  }
  await expect(winner).toBeVisible();
  // The buttons never move, so that a second tap can't hit a different one.
  expect(buttonPositions.size).toBe(1);
  // After a reload, the winner is shown again.
  await reload(page);
  await openGames(page, /^Kestro Online/);
  await expect(winner).toBeVisible();
  // No confirmation, since the game is over.
  await tap(page, 'Reset the board');
  await expect(winner).toBeHidden();

  // A player who has left the room may return, so leaving the game needs a confirmation.
  await other.disconnect();
  await expect(page.getByRole('listitem').filter({ hasText: 'Other' })).toContainText('Offline');
  await tap(page, 'Leave');
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await tap(page, 'Leave');
  await page.getByRole('dialog').getByRole('button', { name: 'Leave' }).click();
  await expect(page.getByText('You left the game')).toBeVisible();
});

test('games fit on the narrowest phone, and the winner’s name is shown', async ({
  page,
  service,
}) => {
  await page.setViewportSize({ width: 320, height: 568 });
  await openHome(page, 'Français');
  await enterRoom(page, ROOM, 'Heron');
  await tap(page, 'Plus');
  await tap(page, 'Jeux');
  // Whether any visible element of the page sticks out at the left or right. With a width of 320,
  // an element that ends at 320 still fits, while one that ends at 321 doesn't. Elements hidden by
  // CSS are skipped, since nobody sees them stick out.
  const tooWide = () =>
    page.evaluate(() =>
      [...document.querySelectorAll('main *')]
        .filter((element) => element.checkVisibility({ visibilityProperty: true }))
        .map((element) => element.getBoundingClientRect())
        .some(({ left, right }) => left < 0 || right > innerWidth),
    );
  for (const [tile, title] of [
    [/^Blocs/, 'Blocs en chute'],
    [/^Taquin/, 'Taquin 3×3'],
    [/^Labyrinthe/, 'Labyrinthe'],
  ] as const) {
    await tap(page, tile);
    // The width is measured only once, without retries, so the page has to be there first.
    // Otherwise the previous one would be measured.
    await expect(page.getByRole('main', { name: title })).toBeVisible();
    expect(await tooWide()).toBe(false);
    await page.goBack();
  }

  await tap(page, /^Kestro en ligne/);
  await tap(page, /^Backgammon/);
  // French puts a space before the colon, often one that doesn't break. `\s` matches that one as
  // well as a normal space.
  await expect(page.getByText(/^En attente de l’autre joueur • Vous\s: \W?A/)).toBeVisible();
  await tap(page, /^Morpion/);
  await expect(page.getByText(/^En attente de l’autre joueur • Vous\s: \W?X/)).toBeVisible();
  // Opening the second game must not end the first, so both offer to be resumed.
  await expect(page.getByRole('button', { name: 'Reprendre' })).toHaveCount(2);
  expect(await tooWide()).toBe(false);
  // Takes the last table in the list for the game opened last, which is tic-tac-toe.
  const [table] = service.state.games.inRoom(service.state.room(ROOM_NUMBER)).slice(-1);
  // The nine cells, row by row. X holds the cells 0, 4 and 8, and thus a diagonal.
  const board = ['X', 'O', '', 'O', 'X', '', '', '', 'X'];
  const state = { status: 'ended', xo: { board, winner: 'Heron' } };
  // Sends a finished game straight to the room, which spares the test an opponent and five moves.
  // Only the display of the result is tested here, not how the service finds the winner.
  service.state.room(ROOM_NUMBER).push('GAME_EVENT', {
    gameId: table?.id,
    kind: 'xo',
    type: 'move',
    game: { gameId: table?.id, kind: 'xo', state },
  });
  await expect(page.getByText(/^Gagnant\s: \W?Heron/)).toBeVisible();
  const [first, last] = await Promise.all(
    [1, 9].map((cell) => page.getByRole('button', { name: `Case ${cell}` }).boundingBox()),
  );
  // The board is centered in its card.
  expect(first!.x).toBeCloseTo(320 - last!.x - last!.width, 0);
});

test('a private message is announced during a game without moving the board', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, ROOM, 'Heron');
  await openGames(page, /^Kestro Online/);
  await tap(page, /^Tic-tac-toe/);
  const cell = page.getByRole('button', { name: 'Cell 1' });
  await expect(page.getByText(tr('games_created', { title: 'Tic-tac-toe' }))).toBeVisible();
  // Measured while the notice about the new game is showing. The later comparison therefore covers
  // both the disappearance of this notice and the arrival of the message.
  const place = await cell.boundingBox();

  const friend = await TestClient.enter(service, 'Friend', ROOM_NUMBER);
  const toNameId = memberOf(service, ROOM_NUMBER, 'Heron')?.nameId;
  await friend.request('DM_SEND', { toNameId, text: 'Are you there?', clientMsgId: 'dm-1' });
  await expect(page.getByRole('button', { name: '1 unread private conversation' })).toBeVisible();
  // The notice disappears automatically, since it may cover controls.
  await expect(page.getByText(tr('games_created', { title: 'Tic-tac-toe' }))).toBeHidden();
  expect(await cell.boundingBox()).toEqual(place);

  await tap(page, '1 unread private conversation');
  await expect(page.getByRole('log').getByText('Are you there?')).toBeVisible();
  await friend.disconnect();
});

test('a user in the chat is notified when their game starts, even after a reload', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await enterAs(page, ROOM, 'Dalia', 'master');
  await openGames(page, /^Ludo V2/, /^Online V2/);
  await tap(page, tr('ludo_create_classic', { seats: 4 }));
  await tap(page, 'Ready');
  // The reload takes the user away from the table, back to the chat. Her seat and her readiness
  // have to outlast it, because she doesn't tap 'Ready' again.
  await reload(page);
  await waitUntilBack(page);
  const friend = await TestClient.enter(service, 'Friend', ROOM_NUMBER);
  const { data } = await friend.request('GAME_HUB', { roomNo: ROOM_NUMBER });
  const { gameId } = data.games[0];
  await friend.request('GAME_JOIN', { gameId });
  // Dalia is ready already, so this is the last confirmation that the game needs to start.
  await friend.request('GAME_ACTION', { gameId, action: { type: 'ludo_ready', ready: true } });
  const call = page.getByRole('button', { name: 'A game is waiting for you' });
  await call.click();
  await expect(page.getByRole('button', { name: 'Roll the dice' })).toBeEnabled();
  await expect(call).toBeHidden();
  await friend.disconnect();
});

test('a single-player game is restored after a reload and after a private message', async ({
  page,
  service,
}) => {
  await openHome(page, 'English');
  await enterRoom(page, ROOM, 'Heron');
  await openGames(page, /^Jigsaw/);
  // Taps the tiles in turn until one moves, since only those next to the gap can.
  const tiles = page.getByRole('button', { name: /^[1-8]$/ });
  const moves = page.getByText('Moves: 1', { exact: true });
  // At least two of the eight tiles are next to the gap, even if it is in a corner, so the seventh
  // tap moves a tile at the latest.
  for (let tile = 0; !(await moves.isVisible()); tile += 1) await tiles.nth(tile).click();
  // Simulates that the system has killed the page. Taps are saved with a delay.
  await page.waitForTimeout(400);
  await reload(page);
  await openGames(page, /^Jigsaw/);
  await expect(moves).toBeVisible();
  await page.goBack();

  for (const name of [/^Ludo V2/, /^Bot/, /^Hard/, /^3 Players/]) await tap(page, name);
  const title = page.getByRole('main', { name: /Hard.*3/ });
  // Fixes the outcome of the dice by replacing the page's random numbers with a constant, which
  // stays in force until the next call or a reload. With the usual formula floor(random × 6) + 1,
  // 0 gives a one, and 0.99 gives floor(5.94) + 1, a six.
  const rollWithRandom = async (random: number) => {
    await page.evaluate((value) => {
      Math.random = () => value;
    }, random);
    await page.getByRole('button', { name: 'Roll' }).last().click();
  };
  // The first roll allows no move. In the next turn, a six brings a token into play.
  await rollWithRandom(0);
  await expect(page.getByText(/^Turn: \W*BOT/)).toBeVisible();
  // The bots have to finish their turns before the user can roll again. Replacing the random
  // number earlier would change their dice too.
  await expect(page.getByText('Your turn').last()).toBeVisible();
  await rollWithRandom(0.99);
  await page.getByRole('button', { name: 'You 1' }).click();
  const friend = await TestClient.enter(service, 'Friend', ROOM_NUMBER);
  const toNameId = memberOf(service, ROOM_NUMBER, 'Heron')?.nameId;
  await friend.request('DM_SEND', { toNameId, text: 'Are you there?', clientMsgId: 'dm-1' });
  await tap(page, '1 unread private conversation');
  // Opening the conversation must really leave the game, or the return below would prove nothing.
  await expect(title).toBeHidden();
  await friend.disconnect();

  await page.goBack();
  await openGames(page, /^Ludo V2/, /^Bot/, /^Resume/);
  await expect(title).toBeVisible();
  await tap(page, 'Restart');
  await page.getByRole('dialog').getByRole('button', { name: 'Restart' }).click();
  // No game is in progress any more.
  await goBack(page);
  await tap(page, /^Bot/);
  // The dialog has to be open before the check for the missing button, which would also pass if
  // nothing had been shown yet.
  await expect(page.getByRole('dialog')).toBeVisible();
  await expect(page.getByRole('button', { name: /^Resume/ })).toBeHidden();
});
