import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { INSIDE } from '../../model/join_state';
import { model } from '../../model/model';
import { TestRoom } from '../../session/testing';
import type { JsonObject } from '../../text/lenient_json';
import { navigation } from '../../ui/navigation';
import { roomGames } from './room_games';
import { waitingGames } from './waiting_games';

const OWN = 5;
const OTHER = 9;

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  model.room.joinState = INSIDE;
  await room.connect();
  onTestFinished(waitingGames().follow());
});

interface Told {
  readonly status?: string;
  readonly players?: readonly number[];
}

function record(
  kind: string,
  state: JsonObject,
  { status = 'active', players }: Told = {},
): JsonObject {
  const seated = (players ?? [OWN, OTHER]).map((nameId) => ({ nameId }));
  return { gameId: '1', kind, players: seated, state: { status, [kind]: state } };
}
const tell = (game: JsonObject, type = 'move') =>
  room.receive('GAME_EVENT', { type, gameId: '1', kind: game.kind, game });

const XO = { seats: { X: OWN, O: OTHER }, turn: 'X' };
const LUDO = { seats: [OTHER, OWN], turnIdx: 1, phase: 'await_roll' };
const gathering = (ready: JsonObject) => ({ ...LUDO, phase: 'lobby', turnIdx: 0, ready });

test.each<[string, JsonObject, boolean, Told?]>([
  ['xo', XO, true],
  ['xo', { ...XO, turn: 'O' }, false],
  ['xo', { ...XO, winner: 'O' }, false],
  // As some servers tell it before anybody has come.
  ['xo', { seats: { X: OWN }, turn: 'X' }, false, { players: [OWN] }],
  ['xo', { seats: { X: 8, O: OTHER }, turn: 'X' }, false, { players: [8, OTHER] }],
  ['bg', { seats: { A: OTHER, B: OWN }, turn: 'B', phase: 'await_roll' }, true],
  ['rps', { score: {}, chosen: [OTHER] }, true],
  ['rps', { score: {}, chosen: [OWN] }, false],
  ['wheel', { turnNameId: OWN }, true],
  ['wheel', { turnNameId: OWN }, false, { players: [OWN] }],
  ['rng', { last: { value: 7 } }, false],
  ['ludo', LUDO, true],
  ['ludo', { ...LUDO, turnIdx: 0 }, false],
  ['ludo', { ...LUDO, auto: { [OWN]: true } }, false],
  ['ludo', { ...LUDO, phase: 'ended' }, false],
  // Bots stand at their seats only.
  ['ludo', { ...LUDO, seats: [-1, OWN] }, true, { players: [OWN] }],
  ['ludo', gathering({ [OTHER]: true }), true, { status: 'lobby' }],
  ['ludo', gathering({}), false, { status: 'lobby' }],
  ['ludo', gathering({ [OTHER]: true, [OWN]: true }), false, { status: 'lobby' }],
])('a game of "%s" that stands at %j waits for the user: %s', async (kind, state, waits, told) => {
  await tell(record(kind, state, told));
  expect(waitingGames().first !== null).toBe(waits);
});

async function comeBack(): Promise<void> {
  model.room.joinState = { kind: 'cut off', from: INSIDE, now: 'trying', attempts: 1, words: '' };
  model.room.joinState = INSIDE;
  await room.device.clock.advance(0);
}

test('a game calls once until the user has looked at it, whatever the others do there', async () => {
  const { clock, phone } = room.device;
  const { sounds } = phone;
  // Those that follow closely on each other are played once.
  await clock.advance(1000);
  const oneRound = async () => {
    await tell(record('xo', XO));
    await clock.advance(1000);
    await tell(record('xo', { ...XO, turn: 'O' }));
    expect(waitingGames().first).toMatchObject({ gameId: '1', kind: 'xo' });
    await room.receive('GAME_EVENT', { type: 'leave', gameId: '1', kind: 'xo' });
    await clock.advance(0);
  };
  const deserted = record('xo', { seats: { X: OWN } }, { status: 'lobby', players: [OWN] });
  room.server.answers.GAME_GET = () => ['GAME_STATE', deserted];
  await oneRound();
  expect(waitingGames().first).toBeNull();
  await oneRound();
  expect(sounds).toHaveLength(1);

  await tell(record('xo', XO));
  navigation.replaceAll('/GameHubScr');
  await tell(record('xo', XO));
  expect(waitingGames().first).toBeNull();
  navigation.replaceAll('/RoomChatScr');
  expect(sounds).toHaveLength(1);
  await oneRound();
  expect(sounds).toHaveLength(2);
  await tell(record('xo', XO));
  expect(waitingGames().first).not.toBeNull();
  await room.receive('GAME_EVENT', { type: 'closed', gameId: '1', kind: 'xo' });
  expect(waitingGames().first).toBeNull();
});

test('who is away from the app gets a notification, which goes when they are back', async () => {
  const { notifications } = room.device;
  model.isAppInForeground = false;
  await tell(record('ludo', LUDO));
  expect(notifications.tray).toEqual(['A game is waiting for you']);
  model.isAppInForeground = true;
  await room.device.clock.advance(0);
  expect(notifications.tray).toEqual([]);
  expect(waitingGames().first?.kind).toBe('ludo');
});

test('a game that the user has left does not call, nor one without a stay in the room', async () => {
  model.room.leftGames = { 1: true };
  await tell(record('xo', XO));
  expect(waitingGames().first).toBeNull();
  model.room.leftGames = {};
  await tell(record('xo', XO));
  expect(waitingGames().first).not.toBeNull();
  model.room.joinState = { kind: 'leaving' };
  expect(waitingGames().first).toBeNull();
});

test('the game is looked at where nobody has told how it stands', async () => {
  const { answers } = room.server;
  const waiting = record('xo', { seats: { X: OWN } }, { status: 'lobby', players: [OWN] });
  answers.GAME_JOIN = () => ['GAME_JOIN_OK', waiting];
  answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [] }];
  await roomGames().join({ gameId: '1', kind: 'xo' });
  answers.GAME_GET = () => ['GAME_STATE', record('xo', XO)];
  await room.receive('GAME_EVENT', { type: 'join', gameId: '1', kind: 'xo' });
  expect(waitingGames().first).not.toBeNull();

  // The server was started anew meanwhile.
  answers.GAME_GET = () => ['ERR', { code: 'GAME_NOT_FOUND' }];
  await comeBack();
  expect(waitingGames().first).toBeNull();
});

test('a game that has called is looked at after a cut, also where its page was never open', async () => {
  await tell(record('xo', XO));
  expect(waitingGames().first).not.toBeNull();
  room.server.answers.GAME_GET = () => ['ERR', { code: 'GAME_NOT_FOUND' }];
  await comeBack();
  expect(waitingGames().first).toBeNull();
});
