/*
 * Runs `RoomGames` against a test server whose replies come from `room.server.answers`, a table of
 * functions by request name. Tests replace these functions midway to change what the server says
 * next, push events with `room.receive`, and move the clock by hand to let requests time out or
 * repeat. The results are read from the open game, the notice and the requests that the server has
 * received. Answers have to be in place before the action that triggers the request, often before
 * a page opens, because opening a page fetches the lists.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { en } from '../../i18n/en';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { gameEvents } from '../../session/games/games';
import { TestRoom } from '../../session/testing';
import { stripIsolateMarks } from '../../text/bidi';
import type { JsonObject } from '../../text/lenient_json';
import { navigation } from '../../ui/navigation';
import { coalesceRuns } from './coalesce_runs';
import { findTable } from './find_table';
import { createTable } from './hub/create_table';
import { RoomGames, roomGames } from './room_games';
import { ServerLudo } from './server_ludo/server_ludo';
import { returnToGame } from './waiting_games';

let room: TestRoom;
let requests: string[];
let games: RoomGames;

/**
 * A game as the server sends it: the state is nested under the name of its kind, beside the
 * status. After reading, `game.state` holds only the nested part.
 */
const record = (gameId: string, kind: string, state: JsonObject = {}): JsonObject => ({
  gameId,
  kind,
  state: { status: 'active', [kind]: state },
});

beforeEach(async () => {
  room = new TestRoom();
  requests = [];
  // Logs each request before answering it. A test that assigns to `room.server.answers` directly
  // replaces the logging too, so `requests` only shows requests that still get their default
  // answer; `dataOf` is used for the others.
  const answer = (op: string, reply: () => [string, JsonObject]) => {
    room.server.answers[op] = () => {
      requests.push(op);
      return reply();
    };
  };
  answer('GAME_CATALOG', () => ['GAME_CATALOG_OK', { games: [{ kind: 'xo', title: 'XO' }] }]);
  answer('GAME_HUB', () => ['GAME_HUB_OK', { games: [] }]);
  answer('GAME_GET', () => ['GAME_STATE', record('1', 'xo')]);
  answer('GAME_CREATE', () => ['GAME_CREATE_OK', record('1', 'xo')]);
  answer('GAME_ACTION', () => ['GAME_ACTION_OK', { ok: true }]);
  await room.connect();
  games = roomGames();
});

const XO = { kind: 'xo', titleAr: '', titleEn: 'XO', minPlayers: 2, maxPlayers: 2 };
const LUDO = { gameId: '7', kind: 'ludo' };

/**
 * Lets replies and other work that is already due finish, without any time passing.
 */
const flush = () => room.device.clock.advance(0);

/** Opens a game page in the same way as the screens, and closes it at the end of the test. */
async function open(page: Pick<RoomGames, 'follow'> = games): Promise<() => void> {
  const close = page.follow();
  onTestFinished(close);
  await flush();
  return close;
}

async function openLudo(): Promise<ServerLudo> {
  // The page is opened first, while the server lists no tables, so that the table opens through
  // `join` and not because the page resumed it.
  const ludo = new ServerLudo(games);
  await open(ludo);
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  await games.join(LUDO);
  return ludo;
}

test('a move sends only two requests, and a rejected move shows the reason', async () => {
  await open();
  await createTable(games, XO);
  expect(games.openGame.game?.gameId).toBe('1');
  // Drops the requests made while opening the page and creating the table, so that only those of
  // the move are compared.
  requests.length = 0;
  await games.openGame.play({ type: 'xo_move', idx: 0 });
  await room.receive('GAME_EVENT', {
    type: 'move',
    gameId: '1',
    kind: 'xo',
    game: record('1', 'xo'),
  });
  // The event brings its own record, so the open game is updated without loading it. The list of
  // tables is only scheduled for a refresh, which is why no `GAME_HUB` shows up here.
  expect(requests).toEqual(['GAME_ACTION', 'GAME_GET']);

  room.server.answers.GAME_ACTION = () => ['ERR', { code: 'xo_not_your_turn_yet' }];
  await games.openGame.play({ type: 'xo_move', idx: 0 });
  expect(games.notice.text).toBe('It is not your turn');
});

test('several open game pages share their requests', async () => {
  const table = { ...LUDO, myRole: 'player' };
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  const listed = () => room.server.dataOf('GAME_HUB').length;
  room.server.answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [table] }];
  const ludo = new ServerLudo(games);
  const closeHub = await open();
  const closeLudo = await open(ludo);
  // The second page finds the games already being followed, so the table isn't joined again.
  expect(room.server.dataOf('GAME_JOIN')).toEqual([{ gameId: '7' }]);
  expect(ludo.table?.gameId).toBe('7');

  const before = listed();
  const receiveEvents = async () => {
    await room.receive('GAME_EVENT', { type: 'player_left', gameId: '8', kind: 'xo' });
    await room.receive('GAME_STATE', record('8', 'xo'));
    await room.device.clock.advance(1000);
  };
  await receiveEvents();
  // Two events within a second lead to a single refresh of the tables.
  expect(listed()).toBe(before + 1);
  closeLudo();
  await receiveEvents();
  // One page is still open, so events still refresh the list. Only closing the last page removes
  // the listener, after which the count stays at `before + 2`.
  expect(listed()).toBe(before + 2);
  closeHub();
  await receiveEvents();
  expect(listed()).toBe(before + 2);
});

test('if the connection is lost, the lists stay visible and the user is notified', async () => {
  await open();
  room.disconnect();
  await games.lists.refresh();
  expect(games.lists.kinds).toHaveLength(1);
  expect(games.notice.text).toBe(en.connection_trouble);
});

test("a table that the user has left doesn't reopen automatically", async () => {
  await open();
  await createTable(games, XO);
  room.server.answers.GAME_LEAVE = () => ['GAME_LEAVE_OK', {}];
  await games.leave();
  // A late reply arrives, and an event from a server that sends every move to everybody.
  await room.receive('GAME_STATE', record('1', 'xo'));
  const move = { type: 'move', gameId: '1', kind: 'xo', game: record('1', 'xo') };
  await room.receive('GAME_EVENT', move);
  // Both messages carry a complete record of the table, and no game is open that would stand in
  // the way. They are ignored because the user has left a game since opening the page.
  expect(games).toMatchObject({ openGame: { game: null }, notice: { text: 'You left the game' } });
});

test("leaving a game opens the user's other game, but not other people's games", async () => {
  const { answers } = room.server;
  const [xo, ludo] = [{ gameId: '1', kind: 'xo' }, LUDO].map((table) => ({
    ...table,
    myRole: 'player',
  }));
  const others = { gameId: '8', kind: 'xo' };
  answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [xo, others, ludo] }];
  // Answers with the requested ID, so that the IDs collected in `seen` tell which table was
  // entered.
  answers.GAME_JOIN = ({ data }) => ['GAME_JOIN_OK', record(String(data?.gameId), 'xo')];
  answers.GAME_LEAVE = () => ['GAME_LEAVE_OK', {}];
  await open();
  const seen = [games.openGame.game?.gameId];
  // The server keeps listing both tables after the user has left them, so only the app's own
  // memory of having left prevents a return. After table 1 comes 7; table 8 is skipped because the
  // user has no role there. Then nothing is left to open.
  for (let times = 0; times < 2; times++) {
    await games.leave();
    await flush();
    seen.push(games.openGame.game?.gameId);
  }
  expect(seen).toEqual(['1', '7', undefined]);
});

/**
 * Makes the server list these tables as the user's own, until the user leaves them. The server rejects joining a
 * table twice, except for Ludo.
 */
function listOwnTables(
  ...tables: readonly { gameId: string; kind: string; myRole: string }[]
): void {
  const { answers } = room.server;
  // The tables still listed, hiding the outer `games` within this function. Each `GAME_LEAVE`
  // shortens it, so the next `GAME_HUB` reply no longer contains that table.
  let games = tables;
  const recordOf = (id: unknown) => {
    const { kind = '' } = tables.find(({ gameId }) => gameId === id) ?? {};
    return record(String(id), kind);
  };
  answers.GAME_HUB = () => ['GAME_HUB_OK', { games }];
  answers.GAME_GET = ({ data }) => ['GAME_STATE', recordOf(data?.gameId)];
  answers.GAME_JOIN = ({ data }) => {
    const game = recordOf(data?.gameId);
    // The error makes a needless request to join fail visibly instead of passing unnoticed.
    return game.kind === 'ludo' ? ['GAME_JOIN_OK', game] : ['ERR', { code: 'ALREADY_JOINED' }];
  };
  answers.GAME_LEAVE = ({ data }) => {
    games = games.filter(({ gameId }) => gameId !== data?.gameId);
    return ['GAME_LEAVE_OK', {}];
  };
}

test("resumes the user's game without joining again, and returns to it when the user leaves another game", async () => {
  const xo = { kind: 'xo', myRole: 'player' };
  listOwnTables({ ...xo, gameId: '1' }, { ...xo, gameId: '2' });
  const close = await open();
  expect(games.openGame.game?.gameId).toBe('1');
  // Keeps `returnToGame` from really opening a page; the test closes and opens the page itself.
  vi.spyOn(navigation, 'open').mockReturnValue();
  returnToGame({ gameId: '2', kind: 'xo' });
  close();
  await open();
  expect(games.openGame.game?.gameId).toBe('2');
  await games.leave();
  await flush();
  // Game 1 had been open before. It can come back because `leave` forgets which tables were
  // already synced.
  expect(games.openGame.game?.gameId).toBe('1');
  // The games were read with `GAME_GET`, which is enough while the server still has the user at
  // the table.
  expect(room.server.dataOf('GAME_JOIN')).toEqual([]);
});

test("leaving a finished game doesn't wait for the reply", async () => {
  listOwnTables({ gameId: '1', kind: 'xo', myRole: 'player' });
  await open();
  // The server never answers the request to leave. For a running game, `leave` would wait for the
  // reply and stay busy.
  room.server.answers.GAME_LEAVE = () => null;
  // The event marks the game as over before its record is loaded again, so `leave` closes it at
  // once.
  await room.receive('GAME_EVENT', { type: 'ended', gameId: '1', kind: 'xo' });
  void games.leave();
  await flush();
  expect(games).toMatchObject({
    openGame: { game: null },
    isBusy: false,
    notice: { text: 'You left the game' },
  });
});

test("joins the user's game again if the server sends the game's state only to users who join", async () => {
  listOwnTables({ gameId: '1', kind: 'xo', myRole: 'player' });
  // This reply has no `state`, so `readOrEnter` goes on to join the game. It has to be set after
  // `listOwnTables`, which installs its own answer.
  room.server.answers.GAME_GET = () => ['GAME_STATE', { gameId: '1', players: [] }];
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('1', 'xo', { turn: 'X' })];
  await open();
  expect(games.openGame.game?.state).toEqual({ turn: 'X' });
});

test('no other Ludo table opens automatically after the user has left one', async () => {
  // The route decides which games may open, so it has to be set before the page opens. Table 6 is
  // first in the list, but is skipped here because it isn't a Ludo game.
  navigation.replaceAll('/ServerLudoScr');
  const own = { kind: 'ludo', myRole: 'player' };
  listOwnTables(
    { ...own, gameId: '6', kind: 'xo' },
    { ...own, gameId: '7' },
    { ...own, gameId: '8', myRole: 'spectator' },
    { ...own, gameId: '9' },
  );
  const ludo = new ServerLudo(games);
  await open(ludo);
  expect(ludo.table?.gameId).toBe('7');
  await games.leave();
  await games.lists.refresh();
  await flush();
  // Tables 8 and 9 are still listed, but after leaving a Ludo table on this page, the user has to
  // choose the next one.
  expect(games.openGame.game).toBeNull();
  // Table 7 is gone from the list by now, so the last one is table 9. Choosing it overrides the
  // rule against opening tables automatically.
  await games.visit(games.lists.tables.at(-1)!, true);
  expect(ludo.table?.gameId).toBe('9');
  expect(room.server.dataOf('GAME_JOIN')).toEqual([{ gameId: '7' }, { gameId: '9' }]);
});

test("a finished game isn't listed as open until its players restart it", async () => {
  const tables = [
    { gameId: '1', kind: 'xo', status: 'active', myRole: 'player' },
    { gameId: '2', kind: 'bg', status: 'ended' },
    { gameId: '3', kind: 'rps', status: 'lobby' },
  ];
  // The list says "active" for table 1 throughout the test. The changes below can therefore only
  // come from the record of the open game, which takes precedence over the list.
  room.server.answers.GAME_HUB = () => ['GAME_HUB_OK', { games: tables }];
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('1', 'xo')];
  await open();
  const listed = () => games.openTables.map(({ gameId }) => gameId);
  expect(listed()).toEqual(['1', '3']);
  const move = { type: 'move', gameId: '1', kind: 'xo' };
  // The event's type is "move" and its status is "active"; the winner alone makes the game count
  // as ended. With an empty winner, it counts as running again.
  await room.receive('GAME_EVENT', { ...move, game: record('1', 'xo', { winner: 'X' }) });
  expect(listed()).toEqual(['3']);
  await room.receive('GAME_EVENT', { ...move, game: record('1', 'xo', { winner: '' }) });
  expect(listed()).toEqual(['1', '3']);
});

test('if the user leaves a table while offline, the server is told after the reconnect', async () => {
  const close = await open();
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  await games.join(LUDO);
  room.disconnect();
  // The request can't reach the server, so the departure is remembered as unconfirmed.
  await games.leave();
  close();
  await room.connect();
  const { answers } = room.server;
  answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [{ ...LUDO, myRole: 'player' }] }];
  answers.GAME_LEAVE = () => ['GAME_LEAVE_OK', {}];
  const closeAgain = await open();
  expect(games.openGame.game).toBeNull();
  // The first list that shows the table makes `syncTables` repeat the request. Only this one has
  // reached the server, hence a single entry.
  expect(room.server.dataOf('GAME_LEAVE')).toEqual([{ gameId: '7', reason: 'left_ludo' }]);
  // Some servers keep the seat while the others play, so the user can still return to it, even after a reload.
  closeAgain();
  // A new instance stands for a reload: it starts without an open game, but shares the room's
  // state, where the departure must still be known.
  games = new RoomGames(model.room);
  await open();
  expect(games.openGame.game).toBeNull();
  // The user's own choice ends the state of having left. As the departure was deliberate, the
  // message is the normal one for returning and not the one for a lost connection.
  await games.visit(games.lists.tables[0]!, true);
  expect(games).toMatchObject({
    openGame: { game: { gameId: '7' } },
    notice: { text: en.ludo_resumed },
  });
});

test("the Ludo page doesn't announce the end of other games", async () => {
  const close = await open();
  await createTable(games, XO);
  close();
  navigation.replaceAll('/ServerLudoScr');
  await open(new ServerLudo(games));
  // The server no longer lists the game, so it is closed. The news of its end is stored, but its
  // condition is false on the Ludo page.
  expect(games).toMatchObject({ openGame: { game: null }, notice: { text: '' } });
  // The condition is checked whenever the text is read, so the message appears as soon as the
  // route changes, without a new event.
  navigation.replaceAll('/GameHubScr');
  expect(games.notice.text).toBe('The game has ended');
});

test('the game stays open if the reply with the list of tables is lost', async () => {
  room.server.answers.GAME_HUB = () => null;
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  // Not awaited, because `join` also waits for the list of tables, which never arrives here.
  void games.join(LUDO);
  await open();
  await room.device.clock.advance(30_000);
  // Tables are only synced when a new list arrives. A lost reply says nothing about the game, so
  // it isn't closed.
  expect(games).toMatchObject({
    openGame: { game: { gameId: '7' } },
    lists: { areTablesCurrent: false },
  });
});

test.each([
  ['rejects the request', () => ['ERR', { code: 'GAME_FULL' }] as const],
  ['does not reply', () => null],
])("tries to return to the user's table only once if the server %s", async (_, answer) => {
  room.server.answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [{ ...LUDO, myRole: 'player' }] }];
  room.server.answers.GAME_JOIN = answer;
  await open();
  await room.device.clock.advance(60_000);
  await room.receive('GAME_EVENT', { type: 'join', gameId: '7', kind: 'ludo' });
  // `resume` marks the table as synced before it sends the request. Otherwise, each refresh of the
  // list would try again, including the one caused by this event.
  expect(room.server.dataOf('GAME_JOIN')).toHaveLength(1);
  expect(games).toMatchObject({
    openGame: { game: null },
    isBusy: false,
    lists: { tables: [{ gameId: '7' }] },
  });
});

test('the game stays open if the server refuses to send the list of tables, and resumes with the next list', async () => {
  const close = await open();
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  await games.join(LUDO);
  // Closing the last page forgets which tables were synced, so the open game has to be confirmed
  // by the next list.
  close();
  const tooFast = () => ['ERR', { code: 'RATE_LIMIT' }] as const;
  Object.assign(room.server.answers, { GAME_HUB: tooFast, GAME_CATALOG: tooFast });
  await open();
  const refusal = 'Please wait a moment, then try again';
  expect(games).toMatchObject({
    openGame: { game: { gameId: '7' } },
    lists: { areTablesCurrent: false },
    notice: { text: refusal },
  });
  // This time the server reports the user as offline but still seated, which selects the message
  // about returning after a lost connection.
  const table = { ...LUDO, myRole: 'player', myOffline: true };
  room.server.answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [table] }];
  await room.device.clock.advance(5000);
  // One request comes from the test's own `join`, the other from resuming the table.
  expect(room.server.dataOf('GAME_JOIN')).toHaveLength(2);
  expect(games.notice.text).toBe(en.ludo_resumed_after_loss);
});

test('a user who accepts an invitation joins once, and is welcomed as a new player', async () => {
  room.server.answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [{ ...LUDO, myRole: 'player' }] }];
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  // The user accepts the invitation on another page.
  await games.join(LUDO);
  // Changed only after the user has joined, so a dice value of 4 proves that opening the page
  // loaded the game again.
  room.server.answers.GAME_GET = () => ['GAME_STATE', record('7', 'ludo', { dice: 4 })];
  const ludo = new ServerLudo(games);
  await open(ludo);
  expect(ludo.table?.dice).toBe(4);
  expect(games.notice.text).toBe('You have a seat at the Ludo table');
  // `join` marked the table as synced although no page was open. The list therefore doesn't lead
  // to a second request, which would also replace the welcome with the message for returning.
  expect(room.server.dataOf('GAME_JOIN')).toHaveLength(1);
});

test('the Ludo page shows the same sender name for an invitation as the dialog', async () => {
  await open(new ServerLudo(games));
  await room.receive('INVITE_EVENT', {
    type: 'received',
    invite: { inviteId: '1', kind: 'game', gameId: '7' },
    from: { nameId: 1_900_000_004, nickname: 'DaIia' },
  });
  const invitation = tr('ludo_invited_by', { name: 'Guest • DaIia' });
  // Translations can wrap names in invisible marks for the text direction. They are removed on
  // both sides, so that only the readable text is compared.
  expect(stripIsolateMarks(games.notice.text)).toBe(stripIsolateMarks(invitation));
});

test('the reason for a rejected move is shown until the game changes', async () => {
  await open();
  await createTable(games, XO);
  const waiting = 'Waiting for the other player';
  const { answers } = room.server;
  answers.GAME_ACTION = () => ['ERR', { code: 'NEED_2_PLAYERS' }];
  // After the rejected move, the server sends the same state again, apart from `seq`.
  let seq = 0;
  // Each reply gets a higher `seq`. A comparison of whole records would take that for a change and
  // hide the reason too early.
  answers.GAME_GET = () => {
    seq += 1;
    return ['GAME_STATE', { ...record('1', 'xo', { seats: { X: 5 } }), seq }];
  };
  await games.openGame.play({ type: 'xo_move', idx: 0 });
  await games.openGame.load('1');
  expect(games.notice.text).toBe(waiting);
  const game = record('1', 'xo', { seats: { X: 5, O: 9 } });
  await room.receive('GAME_EVENT', { type: 'join', gameId: '1', kind: 'xo', game });
  // A second player now has seat O. This is a real change of the state, so the old reason no
  // longer applies.
  expect(games.notice.text).toBe('');

  // This time, the game changes while it is being reloaded.
  answers.GAME_GET = () => ['GAME_STATE', game];
  await games.openGame.load('1');
  // The reload that follows the rejected move gets no reply, which leaves time for another message
  // to change the game.
  answers.GAME_GET = () => null;
  void games.openGame.play({ type: 'xo_move', idx: 0 });
  await flush();
  expect(games.notice.text).toBe(waiting);
  await room.receive('GAME_STATE', record('1', 'xo', { turn: 'X' }));
  // Long enough for the unanswered reload to give up. Its end must not bring the outdated reason
  // back.
  await room.device.clock.advance(12_000);
  expect(games.notice.text).toBe('');
});

test('a move is pending until the board changes or the reply arrives, even if spectators join', async () => {
  await open();
  await createTable(games, XO);
  // Changes the game on the server as well as in the event, so a reload returns the same state and
  // can't undo the change.
  const stands = (type: string, state: JsonObject) => {
    const game = record('1', 'xo', state);
    room.server.answers.GAME_GET = () => ['GAME_STATE', game];
    return room.receive('GAME_EVENT', { type, gameId: '1', kind: 'xo', game });
  };
  room.server.answers.GAME_ACTION = () => null;
  void games.openGame.play({ type: 'xo_move', idx: 0 });
  await flush();
  await stands('spectate', { spectators: [9] });
  // The spectator changes the record but not the board, so it can't be the result of the user's
  // move.
  expect(games.openGame.isMovePending).toBe(true);
  await stands('move', { board: ['X', 'O'] });
  expect(games.openGame.isMovePending).toBe(false);
  room.server.answers.GAME_ACTION = () => {
    // The board changes before the rejection arrives. The move is then no longer pending, but the
    // user still has to learn why it was refused.
    void stands('move', { board: ['X', 'O', 'X'] });
    return ['ERR', { code: 'NOT_YOUR_TURN' }];
  };
  await games.openGame.play({ type: 'xo_move', idx: 2 });
  expect(games.notice.text).toBe('It is not your turn');
  // Gives the first move, which never got a reply, time to fail. This must not replace the newer
  // message.
  await room.device.clock.advance(12_000);
  expect(games).toMatchObject({
    openGame: { isMovePending: false },
    notice: { text: 'It is not your turn' },
  });
});

test('a table stays open if the server omits the kind of game', async () => {
  const ludo = await openLudo();
  // Removes the kind from the record, while the state stays nested under `ludo`. The dice value
  // shows that the record is still applied to the open Ludo table.
  const { kind: _, ...unnamed } = record('7', 'ludo', { dice: 3 });
  await room.receive('GAME_STATE', unnamed);
  expect(ludo.table?.dice).toBe(3);
});

test('tapping the dice twice rolls them only once', async () => {
  const ludo = await openLudo();
  requests.length = 0;
  // Both calls start before any reply, so the second one finds a move pending and sends nothing.
  // Once they are done, a further roll goes through, which makes two actions in total.
  await Promise.all([ludo.roll(), ludo.roll()]);
  expect(requests.filter((op) => op === 'GAME_ACTION')).toHaveLength(1);
  await ludo.roll();
  expect(requests.filter((op) => op === 'GAME_ACTION')).toHaveLength(2);
});

test('the game stays open if the server rejects the request to join another one', async () => {
  await open();
  await createTable(games, XO);
  const events: string[] = [];
  // Records all game events, to check that a refused request isn't passed on as if something had
  // happened in a game.
  const stop = gameEvents.listen(({ type }) => events.push(type));
  room.server.answers.GAME_JOIN = () => ['ERR', { code: 'FULL', message: 'The table is full' }];
  await games.join({ gameId: '2', kind: 'xo' });
  expect(games.openGame.game?.gameId).toBe('1');
  expect(games.notice.text).toBe('You cannot enter this game: The table is full');
  expect(events).toEqual([]);
  stop();
});

test("a Ludo table isn't replaced by another table, and stays open after the game until the user leaves", async () => {
  const ludo = await openLudo();
  const moved = (gameId: string) => ({
    type: 'move',
    gameId,
    kind: 'ludo',
    game: record(gameId, 'ludo', { dice: 4 }),
  });
  await room.receive('GAME_EVENT', moved('8'));
  // Table 7 is open, so the event about table 8 neither updates it nor opens another game. The
  // dice value stays 0 instead of becoming 4.
  expect(ludo.table).toMatchObject({ gameId: '7', dice: 0 });
  await room.receive('GAME_EVENT', moved('7'));
  expect(ludo.table?.dice).toBe(4);
  const won = record('7', 'ludo', { winnerNameId: 5, phase: 'ended' });
  // The event below carries no record, so the final state has to come from this reply.
  room.server.answers.GAME_GET = () => ['GAME_STATE', won];
  await room.receive('GAME_EVENT', { type: 'ended', gameId: '7', kind: 'ludo' });
  expect(ludo.table).toMatchObject({ phase: 'ended', winner: { nameId: 5 } });
  expect(games.notice.text).toBe(en.ludo_ended);
  // The remaining players start again.
  const { gameId: _, ...again } = record('7', 'ludo', { dice: 2 });
  await room.receive('GAME_EVENT', { type: 'ready', gameId: '7', kind: 'ludo', game: again });
  expect(ludo.table).toMatchObject({ phase: 'active', dice: 2 });
  // The news of the end is only valid while the game is over. It disappears by itself when the new
  // record reports a running game.
  expect(games).toMatchObject({ openGame: { isOver: false }, notice: { text: '' } });
  room.server.answers.GAME_LEAVE = () => ['GAME_LEAVE_OK', {}];
  await games.leave();
  expect(ludo.table).toBeNull();
});

test("if a table can't be joined, the reason is shown until the user's next action, even if another game resumes", async () => {
  await open();
  const { answers } = room.server;
  answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [{ ...LUDO, myRole: 'player' }] }];
  answers.GAME_JOIN = ({ data }) =>
    data?.gameId === '7' ? ['GAME_JOIN_OK', record('7', 'ludo')] : ['ERR', { code: 'TABLE_FULL' }];
  // After the rejection, the refreshed list shows table 7, and the user is taken there.
  // `awaitEntry` finds a message already displayed and keeps it.
  await games.join({ gameId: '8', kind: 'ludo' });
  await flush();
  expect(games).toMatchObject({
    openGame: { game: { gameId: '7' } },
    notice: { text: `${en.ludo_enter_failed}: ${en.refused_full}` },
  });
  // `visit` hides the old message first, which makes room for the one about returning.
  await games.visit(games.lists.tables[0]!, true);
  expect(games.notice.text).toBe(en.ludo_resumed);
});

test.each([
  ['spectator', { gameId: '7', spectator: true, role: 'spectator' }],
  ['player', { gameId: '7' }],
])('a user with the role "%s" returns to the table in the same role', async (myRole, request) => {
  room.server.answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [{ ...LUDO, myRole }] }];
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  await open();
  expect(games.openGame.game?.gameId).toBe('7');
  // Players keep their seats even if they only ask to watch.
  await games.visit(games.lists.tables[0]!, false);
  // The first request comes from opening the page, the second from `visit`. Both go through
  // `resume`, which takes the role from the list, so asking to watch doesn't turn a player into a
  // spectator.
  expect(room.server.dataOf('GAME_JOIN')).toEqual([request, request]);
});

test('joining a table again succeeds even if the replies to leaving and joining were lost', async () => {
  await open();
  const { answers } = room.server;
  answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  await games.join(LUDO);
  answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [{ ...LUDO, myRole: 'player' }] }];
  void games.leave();
  await room.device.clock.advance(12_000);
  expect(games.openGame.game).toBeNull();
  // Loses the first reply only: the answer replaces itself before returning null, so the next
  // request succeeds.
  answers.GAME_JOIN = () => {
    answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
    return null;
  };
  void games.join(LUDO);
  await room.device.clock.advance(12_000);
  // Asking to join makes the user count as present again, even without a reply. The next list
  // therefore leads back to the table, where the earlier departure would have kept it closed.
  expect(games.openGame.game?.gameId).toBe('7');
  expect(room.server.dataOf('GAME_LEAVE')).toHaveLength(1);
});

test('if the reply to creating a table is lost, the table still opens', async () => {
  const ludo = new ServerLudo(games);
  await open(ludo);
  // The server creates the table and lists it from now on; only the reply gets lost. As no game is
  // open, the next list is allowed to take the user there.
  room.server.answers.GAME_CREATE = () => {
    const table = { ...LUDO, myRole: 'player' };
    room.server.answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [table] }];
    return null;
  };
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  void ludo.create();
  await room.device.clock.advance(12_000);
  expect(ludo.table?.gameId).toBe('7');
});

test('trying to move while offline shows that the connection is lost', async () => {
  const ludo = await openLudo();
  room.disconnect();
  await ludo.markReady();
  expect(games).toMatchObject({
    openGame: { game: { gameId: '7' } },
    notice: { text: en.message_not_connected },
  });
});

test('the stake for an invitation is requested again if the server was busy', async () => {
  const stakes: (number | undefined)[] = [];
  room.server.answers.GAME_HUB = () => ['ERR', { code: 'RATE_LIMIT' }];
  // The returned function stops the search when the test ends.
  onTestFinished(findTable('7', (table) => stakes.push(table?.stake)));
  await flush();
  room.server.answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [{ ...LUDO, stake: 50 }] }];
  // A refusal doesn't count as an answer. The callback isn't called with an unknown stake, but
  // only once the list has arrived.
  expect(stakes).toEqual([]);
  await room.device.clock.advance(5000);
  expect(stakes).toEqual([50]);
});

test('several calls made while a task is running result in only one more run', async () => {
  // Collects one function per started run, so its length is the number of runs, and calling an
  // entry ends that run.
  const ends: (() => void)[] = [];
  const run = coalesceRuns(() => new Promise((resolve) => ends.push(resolve)));
  const [, second, third] = [run(), run(), run()];
  // The first run has already begun and may miss later changes, so the other two calls share one
  // run after it.
  expect(second).toBe(third);
  ends[0]?.();
  await new Promise((resolve) => setTimeout(resolve));
  expect(ends).toHaveLength(2);
});

test("opens the user's running game instead of the finished game that was open before", async () => {
  const table = { ...LUDO, kind: 'xo', myRole: 'player' };
  const ended = { ...table, gameId: '6', status: 'ended' };
  room.server.answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [ended, table] }];
  model.room.openGameId = '6';
  await open();
  // Table 7 is resumed first, so the finished game 6 isn't even requested, although it comes first
  // in the list.
  expect(room.server.dataOf('GAME_GET')).toEqual([{ gameId: '7' }]);
});

describe('the finished game that was open before a reload', () => {
  const listOne = (status: string, myRole = 'player') => {
    const state = { status, xo: status === 'ended' ? { winner: 'X' } : { turn: 'X' } };
    const table = { gameId: '1', kind: 'xo', status, myRole };
    // Another finished game that wasn't open before. It must never be shown in place of game 1.
    const others = { gameId: '2', kind: 'xo', status: 'ended', myRole: 'player' };
    const { answers } = room.server;
    answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [table, others] }];
    answers.GAME_GET = () => ['GAME_STATE', { gameId: '1', kind: 'xo', state }];
  };
  const reload = () => {
    // The new instance has no open game of its own. What it knows about the earlier one comes from
    // the room, which outlives it.
    games = new RoomGames(model.room);
    return open();
  };

  beforeEach(async () => {
    const close = await open();
    await createTable(games, XO);
    close();
  });

  test('is shown again, without joining it, until the user leaves it', async () => {
    listOne('ended', '');
    // Opens the page and closes it again at once, to check that the result is still there at the
    // next opening.
    (await reload())();
    await open();
    expect(games.openGame.game).toMatchObject({ gameId: '1', state: { winner: 'X' } });
    room.server.answers.GAME_LEAVE = () => ['GAME_LEAVE_OK', {}];
    await games.leave();
    await reload();
    expect(games.openGame.game).toBeNull();
    // A finished game is only read. Joining could take a seat for a new round, and here the user
    // no longer has a role at the table.
    expect(room.server.dataOf('GAME_JOIN')).toEqual([]);
  });

  test.each([
    ['the reply is lost', () => null],
    ['the server is busy', () => ['ERR', { code: 'RATE_LIMIT' }] as const],
  ])('is shown after the next refresh if %s at first', async (_, firstReply) => {
    listOne('ended');
    // Has to come after `listOne`, which sets this answer too. Neither reply proves that the game
    // is gone, so its ID is kept for another attempt.
    room.server.answers.GAME_GET = firstReply;
    await reload();
    await room.device.clock.advance(12_000);
    expect(games.openGame.game).toBeNull();
    // Restores the normal reply, so the next list of tables leads to a successful request.
    listOne('ended');
    await games.lists.refresh();
    await flush();
    expect(games.openGame.game?.gameId).toBe('1');
  });

  test("is shown even if it was still running after the reload and couldn't be resumed", async () => {
    listOne('active');
    // Resuming the running game fails for lack of a reply. The room must still remember it as the
    // open game, or its result couldn't be found below.
    room.server.answers.GAME_GET = () => null;
    await reload();
    await room.device.clock.advance(12_000);
    listOne('ended');
    await games.lists.refresh();
    await flush();
    expect(games.openGame.game?.gameId).toBe('1');
  });

  test("isn't shown if the page was reloaded while the user was leaving it", async () => {
    listOne('active');
    await open();
    room.server.answers.GAME_LEAVE = () => null;
    // The departure is noted before the reply is awaited. The game itself is still open at this
    // point, because `leave` closes it only afterwards.
    void games.leave();
    await flush();
    listOne('ended');
    await reload();
    // The room may still name this game as the open one, but the noted departure keeps it from
    // appearing.
    expect(games.openGame.game).toBeNull();
  });
});
