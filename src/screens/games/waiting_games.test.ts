/*
 * Checks which games waitingGames points out, and when it plays a sound or shows a notification.
 * Each test gets a newly connected TestRoom; record builds a game, sendGame delivers it as a
 * server event, and the entries in answers reply to requests that the app sends by itself. The
 * helpers use the game id '1' throughout, so successive events in a test concern the same game.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { INSIDE } from '../../model/join_state';
import { model } from '../../model/model';
import { TestRoom } from '../../session/testing';
import type { JsonObject } from '../../text/lenient_json';
import { navigation } from '../../ui/navigation';
import { roomGames } from './room_games';
import { waitingGames } from './waiting_games';

/**
 * Has to equal model.ownNameId in the test room, because that id decides whether a game awaits the
 * user.
 */
const OWN_ID = 5;
const OTHER_ID = 9;

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  model.room.joinState = INSIDE;
  await room.connect();
  // follow() returns the function that stops the tracking, so no listener reaches into the next
  // test.
  onTestFinished(waitingGames().follow());
});

interface RecordOptions {
  readonly status?: string;
  readonly players?: readonly number[];
}

/**
 * Nests the state under the name of its kind, beside the status: record('xo', XO) has the state {
 * status: 'active', xo: XO }.
 */
function record(
  kind: string,
  state: JsonObject,
  { status = 'active', players }: RecordOptions = {},
): JsonObject {
  const seated = (players ?? [OWN_ID, OTHER_ID]).map((nameId) => ({ nameId }));
  return { gameId: '1', kind, players: seated, state: { status, [kind]: state } };
}
/**
 * The event carries the game itself, so it is applied directly, without a request to the server.
 */
const sendGame = (game: JsonObject, type = 'move') =>
  room.receive('GAME_EVENT', { type, gameId: '1', kind: game.kind, game });

const XO = { seats: { X: OWN_ID, O: OTHER_ID }, turn: 'X' };
/**
 * turnIdx counts from 0, so 1 is the second seat, the user's.
 */
const LUDO = { seats: [OTHER_ID, OWN_ID], turnIdx: 1, phase: 'await_roll' };
/**
 * turnIdx 0 is the other player's seat, so if this lobby waits for the user, the ready map is the
 * reason: the other player is ready and the user isn't.
 */
const ludoLobby = (ready: JsonObject) => ({ ...LUDO, phase: 'lobby', turnIdx: 0, ready });

test.each<[string, JsonObject, boolean, RecordOptions?]>([
  ['xo', XO, true],
  ['xo', { ...XO, turn: 'O' }, false],
  ['xo', { ...XO, winner: 'O' }, false],
  // Some servers send this before a second player has joined.
  ['xo', { seats: { X: OWN_ID }, turn: 'X' }, false, { players: [OWN_ID] }],
  ['xo', { seats: { X: 8, O: OTHER_ID }, turn: 'X' }, false, { players: [8, OTHER_ID] }],
  ['bg', { seats: { A: OTHER_ID, B: OWN_ID }, turn: 'B', phase: 'await_roll' }, true],
  ['rps', { score: {}, chosen: [OTHER_ID] }, true],
  ['rps', { score: {}, chosen: [OWN_ID] }, false],
  ['wheel', { turnNameId: OWN_ID }, true],
  ['wheel', { turnNameId: OWN_ID }, false, { players: [OWN_ID] }],
  ['rng', { last: { value: 7 } }, false],
  ['ludo', LUDO, true],
  ['ludo', { ...LUDO, turnIdx: 0 }, false],
  ['ludo', { ...LUDO, auto: { [OWN_ID]: true } }, false],
  ['ludo', { ...LUDO, phase: 'ended' }, false],
  // Bots are listed among the seats, but not among the players.
  ['ludo', { ...LUDO, seats: [-1, OWN_ID] }, true, { players: [OWN_ID] }],
  ['ludo', ludoLobby({ [OTHER_ID]: true }), true, { status: 'lobby' }],
  ['ludo', ludoLobby({}), false, { status: 'lobby' }],
  ['ludo', ludoLobby({ [OTHER_ID]: true, [OWN_ID]: true }), false, { status: 'lobby' }],
])('a "%s" game with state %j waits for the user: %s', async (kind, state, isWaiting, options) => {
  await sendGame(record(kind, state, options));
  // False can have two causes: the game never became a waiting one, or first skips it because the
  // user is alone.
  expect(waitingGames().first !== null).toBe(isWaiting);
});

/**
 * The state has to leave 'inside' and return to it, because follow() reacts only to that change.
 */
async function reconnect(): Promise<void> {
  model.room.joinState = {
    kind: 'cut off',
    from: INSIDE,
    phase: 'trying',
    attempts: 1,
    message: '',
  };
  model.room.joinState = INSIDE;
  // Lets the reload and its reply finish before the caller checks the result.
  await room.device.clock.advance(0);
}

test('a game alerts the user only once until they open it, whatever the other players do', async () => {
  const { clock, phone } = room.device;
  const { sounds } = phone;
  // Wait, because sounds in quick succession are played only once.
  await clock.advance(1000);
  // One round: the user's turn, the opponent's turn, then the opponent leaves.
  const playRound = async () => {
    await sendGame(record('xo', XO));
    await clock.advance(1000);
    await sendGame(record('xo', { ...XO, turn: 'O' }));
    // Still pointed out on the opponent's turn, because a game that has already alerted is updated
    // without asking again whose turn it is.
    expect(waitingGames().first).toMatchObject({ gameId: '1', kind: 'xo' });
    await room.receive('GAME_EVENT', { type: 'leave', gameId: '1', kind: 'xo' });
    await clock.advance(0);
  };
  // The leave event contains no state, so the app fetches this one. The game stays on the list,
  // but first skips it while the user is alone.
  const deserted = record('xo', { seats: { X: OWN_ID } }, { status: 'lobby', players: [OWN_ID] });
  room.server.answers.GAME_GET = () => ['GAME_STATE', deserted];
  await playRound();
  expect(waitingGames().first).toBeNull();
  await playRound();
  expect(sounds).toHaveLength(1);

  await sendGame(record('xo', XO));
  // Opening the page takes the game off the list, which is what permits the second sound further
  // down.
  navigation.replaceAll('/GameHubScr');
  await sendGame(record('xo', XO));
  expect(waitingGames().first).toBeNull();
  navigation.replaceAll('/RoomChatScr');
  expect(sounds).toHaveLength(1);
  await playRound();
  expect(sounds).toHaveLength(2);
  await sendGame(record('xo', XO));
  expect(waitingGames().first).not.toBeNull();
  await room.receive('GAME_EVENT', { type: 'closed', gameId: '1', kind: 'xo' });
  expect(waitingGames().first).toBeNull();
});

test('a game that waits for the user shows a notification while the app is in the background', async () => {
  const { notifications } = room.device;
  // Has to be set before the game arrives, since the choice between notification and none is made
  // at that moment.
  model.isAppInForeground = false;
  await sendGame(record('ludo', LUDO));
  expect(notifications.tray).toEqual(['A game is waiting for you']);
  model.isAppInForeground = true;
  await room.device.clock.advance(0);
  expect(notifications.tray).toEqual([]);
  expect(waitingGames().first?.kind).toBe('ludo');
});

test('the user gets no alerts from a game that they have left, or after leaving the room', async () => {
  // Any entry in leftGames, confirmed or not, suppresses the alert.
  model.room.leftGames = { 1: true };
  await sendGame(record('xo', XO));
  expect(waitingGames().first).toBeNull();
  model.room.leftGames = {};
  await sendGame(record('xo', XO));
  expect(waitingGames().first).not.toBeNull();
  model.room.joinState = { kind: 'leaving' };
  expect(waitingGames().first).toBeNull();
});

test("the game is loaded if an event arrives without the game's state", async () => {
  const { answers } = room.server;
  const waiting = record('xo', { seats: { X: OWN_ID } }, { status: 'lobby', players: [OWN_ID] });
  answers.GAME_JOIN = () => ['GAME_JOIN_OK', waiting];
  answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [] }];
  // Makes this the open game; otherwise an event without a state would be ignored as not
  // concerning the user.
  await roomGames().join({ gameId: '1', kind: 'xo' });
  answers.GAME_GET = () => ['GAME_STATE', record('xo', XO)];
  await room.receive('GAME_EVENT', { type: 'join', gameId: '1', kind: 'xo' });
  expect(waitingGames().first).not.toBeNull();

  // The server has restarted in the meantime.
  answers.GAME_GET = () => ['ERR', { code: 'GAME_NOT_FOUND' }];
  // A refused request removes the game, whereas an unanswered one would leave it in place.
  await reconnect();
  expect(waitingGames().first).toBeNull();
});

test('a waiting game is reloaded after a reconnect, even if its page was never open', async () => {
  await sendGame(record('xo', XO));
  expect(waitingGames().first).not.toBeNull();
  // No game is open here, so the reload finds the id through the list of waiting games.
  room.server.answers.GAME_GET = () => ['ERR', { code: 'GAME_NOT_FOUND' }];
  await reconnect();
  expect(waitingGames().first).toBeNull();
});
