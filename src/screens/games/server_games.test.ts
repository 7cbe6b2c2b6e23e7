import { beforeEach, expect, test } from 'vitest';
import { gameEvents } from '../../session/games/games';
import { TestRoom } from '../../session/testing';
import type { Data } from '../../text/lenient';
import { GameHub } from './hub/game_hub';
import { joined } from './joined';
import { ServerLudo } from './server_ludo/server_ludo';

let room: TestRoom;
let asked: string[];

const record = (gameId: string, kind: string, state: Data = {}): Data => ({
  gameId,
  kind,
  state: { status: 'active', [kind]: state },
});

beforeEach(async () => {
  room = new TestRoom();
  asked = [];
  const answer = (op: string, reply: () => [string, Data]) => {
    room.server.answers[op] = () => {
      asked.push(op);
      return reply();
    };
  };
  answer('GAME_CATALOG', () => ['GAME_CATALOG_OK', { games: [{ kind: 'xo', title: 'XO' }] }]);
  answer('GAME_HUB', () => ['GAME_HUB_OK', { games: [] }]);
  answer('GAME_GET', () => ['GAME_STATE', record('1', 'xo')]);
  answer('GAME_CREATE', () => ['GAME_CREATE_OK', record('1', 'xo')]);
  answer('GAME_ACTION', () => ['GAME_ACTION_OK', { ok: true }]);
  await room.connect();
});

const settle = () => room.device.clock.advance(0);

test('a move costs two requests, and a refused one is told in words', async () => {
  const hub = new GameHub();
  const close = hub.open();
  await settle();
  await hub.create(hub.kinds[0]!);
  expect(hub.active?.gameId).toBe('1');
  asked.length = 0;
  await hub.play({ type: 'xo_move', idx: 0 });
  await room.receive('GAME_EVENT', {
    type: 'move',
    gameId: '1',
    kind: 'xo',
    game: record('1', 'xo'),
  });
  expect(asked).toEqual(['GAME_ACTION', 'GAME_GET']);

  room.server.answers.GAME_ACTION = () => ['ERR', { code: 'xo_not_your_turn_yet' }];
  await hub.play({ type: 'xo_move', idx: 0 });
  expect(hub.message).toBe('It is not your turn');
  close();
});

test('without an answer the lists stay, and the user is told', async () => {
  const hub = new GameHub();
  const close = hub.open();
  await settle();
  await hub.create(hub.kinds[0]!);
  room.disconnect();
  await hub.refresh();
  expect(hub.kinds).toHaveLength(1);
  expect(hub.message).toBe('Something went wrong with the live connection');
  close();
});

test('a table that the user has left does not come back', async () => {
  const hub = new GameHub();
  const close = hub.open();
  await settle();
  await hub.create(hub.kinds[0]!);
  room.server.answers.GAME_LEAVE = () => ['GAME_LEAVE_OK', {}];
  await hub.leave();
  // The answer to a question from before.
  await room.receive('GAME_STATE', record('1', 'xo'));
  expect(hub).toMatchObject({ active: null, message: 'You left the game' });
  close();
});

test('two taps on the dice throw them once', async () => {
  const ludo = new ServerLudo();
  const close = ludo.open();
  await settle();
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  await ludo.join('7');
  asked.length = 0;
  await Promise.all([ludo.roll(), ludo.roll()]);
  expect(asked.filter((op) => op === 'GAME_ACTION')).toHaveLength(1);
  await ludo.roll();
  expect(asked.filter((op) => op === 'GAME_ACTION')).toHaveLength(2);
  close();
});

test('a refusal is no game: the open one stays, and nothing is asked again', async () => {
  const hub = new GameHub();
  const close = hub.open();
  await settle();
  await hub.create(hub.kinds[0]!);
  const events: string[] = [];
  const stop = gameEvents.listen(({ type }) => events.push(type));
  room.server.answers.GAME_JOIN = () => ['ERR', { code: 'FULL', message: 'The table is full' }];
  await hub.join({
    gameId: '2',
    kind: 'xo',
    players: 2,
    maxPlayers: 2,
    spectators: 0,
    myRole: '',
    data: {},
  });
  expect(hub.active?.gameId).toBe('1');
  expect(hub.message).toBe('You cannot enter this game: The table is full');
  expect(events).toEqual([]);
  stop();
  close();
});

test('a table of Ludo is not replaced by another one, and its end brings the list back', async () => {
  const ludo = new ServerLudo();
  const close = ludo.open();
  await settle();
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  await ludo.join('7');
  await room.receive('GAME_EVENT', {
    type: 'move',
    gameId: '8',
    kind: 'ludo',
    game: record('8', 'ludo'),
  });
  expect(ludo.ludo?.gameId).toBe('7');
  const moved = record('7', 'ludo', { dice: 4 });
  await room.receive('GAME_EVENT', { type: 'move', gameId: '7', kind: 'ludo', game: moved });
  expect(ludo.ludo?.dice).toBe(4);
  await room.receive('GAME_EVENT', { type: 'ended', gameId: '7', kind: 'ludo' });
  expect(ludo).toMatchObject({ game: null, message: 'The Ludo table has ended' });
  close();
});

test.each([
  ['', 'spectator'],
  ['spectator', 'spectator'],
  ['player', undefined],
])(
  'whoever is "%s" at a table comes to it as that, not as somebody who looks',
  async (myRole, role) => {
    const listed = (kind: string) => {
      room.server.answers.GAME_HUB = () => [
        'GAME_HUB_OK',
        { games: [{ gameId: '7', kind, myRole }] },
      ];
      room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', kind)];
    };
    listed('ludo');
    const ludo = new ServerLudo();
    const close = ludo.open({ gameId: '7', takesSeat: false });
    await settle();
    expect(ludo.ludo?.gameId).toBe('7');
    close();

    listed('xo');
    const hub = new GameHub();
    const closeHub = hub.open();
    await settle();
    expect(hub.active?.gameId).toBe(myRole ? '7' : undefined);
    closeHub();
    const roles = room.server.dataOf('GAME_JOIN').map((data) => data?.role);
    expect(roles).toEqual(myRole ? [role, role] : [role]);
  },
);

test('a table that was created without an answer is opened, not created again', async () => {
  const ludo = new ServerLudo();
  const close = ludo.open();
  await settle();
  room.server.answers.GAME_CREATE = () => {
    const table = { gameId: '7', kind: 'ludo', myRole: 'player' };
    room.server.answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [table] }];
    return null;
  };
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  void ludo.create();
  await room.device.clock.advance(12_000);
  expect(ludo.ludo?.gameId).toBe('7');
  close();
});

test.each(['', 'spectator'])('"Enter" gives a seat to whoever is "%s"', async (myRole) => {
  const table = { gameId: '7', kind: 'ludo', myRole };
  room.server.answers.GAME_HUB = () => ['GAME_HUB_OK', { games: [table] }];
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  const ludo = new ServerLudo();
  const close = ludo.open({ gameId: '7', takesSeat: true });
  await settle();
  expect(room.server.dataOf('GAME_JOIN')).toEqual([{ gameId: '7' }]);
  close();
});

test('a move without a connection tells why nothing happened', async () => {
  const ludo = new ServerLudo();
  const close = ludo.open();
  await settle();
  room.server.answers.GAME_JOIN = () => ['GAME_JOIN_OK', record('7', 'ludo')];
  await ludo.join('7');
  room.disconnect();
  await ludo.sayReady();
  expect(ludo).toMatchObject({
    game: { gameId: '7' },
    message: 'There is no connection to the room',
  });
  close();
});

test('whoever asks while a task runs shares the next run', async () => {
  const ends: (() => void)[] = [];
  const run = joined(() => new Promise((resolve) => ends.push(resolve)));
  const [, second, third] = [run(), run(), run()];
  expect(second).toBe(third);
  ends[0]?.();
  await new Promise((resolve) => setTimeout(resolve));
  expect(ends).toHaveLength(2);
});
