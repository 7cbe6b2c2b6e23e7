/*
 * Plays through game tables with several clients on one running service, and checks what the
 * players, a spectator and the rest of the room are told. The first test follows a table from its
 * creation to its end, including the stakes. The others cover a table that can't be created and a
 * seat that is given up by absence. Wallets and the clock of the games are reached directly
 * through the service's state.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../service';
import { TestClient } from '../test_client';

const ROOM = '2001';
let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

test('players and other members are notified of every change to a table, from its creation to its end', async () => {
  const owner = await TestClient.enterAs('master', service, ROOM);
  const friend = await TestClient.enterAs('member', service, ROOM);
  const other = await TestClient.enter(service, 'Other', ROOM);
  // Waits for a game event of the given type and passes over others, so a test can ignore the
  // events in between.
  const gameEvent = async (client: TestClient, type: string) =>
    (await client.nextPush('GAME_EVENT', (data) => data.type === type)).data;

  const config = { mode: 'coins', maxPlayers: 2, stake: 40 };
  const made = await owner.request('GAME_CREATE', { roomNo: ROOM, kind: 'ludo', config });
  expect(made.op).toBe('GAME_CREATE_OK');
  const { gameId } = made.data;
  expect(await gameEvent(other, 'created')).toMatchObject({ gameId, kind: 'ludo' });

  // Guests have no coins.
  const { data: poor } = await other.request('GAME_JOIN', { gameId });
  expect(poor.code).toBe('NOT_ENOUGH_COINS');
  // Watching needs no coins, so the guest who was just refused as a player can join this way.
  await other.request('GAME_JOIN', { gameId, spectator: true, role: 'spectator' });

  const { data: invitation } = await owner.request('INVITE_CREATE', { kind: 'game', gameId });
  const { inviteId } = invitation;
  await owner.request('INVITE_SEND', { inviteId, toNameId: friend.nameId });
  expect((await friend.nextPush('INVITE_EVENT')).data).toMatchObject({
    type: 'received',
    invite: { inviteId, kind: 'game', gameId },
    from: { nameId: owner.nameId },
  });
  // The pot holds both stakes as soon as the second player joins: 2 × 40 = 80. The game itself is
  // still in the lobby until both are ready.
  expect((await friend.request('GAME_JOIN', { gameId })).data.state.ludo).toMatchObject({
    phase: 'lobby',
    pot: 80,
  });

  for (const player of [owner, friend]) {
    await player.request('GAME_ACTION', { gameId, action: { type: 'ludo_ready', ready: true } });
  }
  await owner.request('GAME_ACTION', { gameId, action: { type: 'ludo_roll' } });
  // Some events carry no game, such as the one for the end of a table. For those the comparison is
  // with undefined, which gives false.
  const seen = await other.nextPush('GAME_EVENT', ({ game }) => game?.state.ludo.dice > 0);
  expect(seen.data.game.state.ludo.last.ts).toBeGreaterThan(0);

  const { data: hub } = await other.request('GAME_HUB', { roomNo: ROOM });
  // The spectator isn't counted among the two players. The array must match in length too, so no
  // other table may be listed.
  expect(hub.games).toMatchObject([{ gameId, status: 'active', players: 2, myRole: 'spectator' }]);

  for (const player of [owner, friend]) await player.request('GAME_LEAVE', { gameId });
  expect(await gameEvent(other, 'ended')).not.toHaveProperty('game');
  const coinsOf = ({ nameId }: TestClient) => service.state.accounts.ownerOf(nameId)?.wallet.coins;
  expect([owner, friend].map(coinsOf)).toEqual([5000, 1500]);
  expect((await owner.request('GAME_GET', { gameId })).data.code).toBe('GAME_NOT_FOUND');
  await Promise.all([owner, friend, other].map((client) => client.disconnect()));
});

test('the stake is not charged if the table cannot be created', async () => {
  const owner = await TestClient.enterAs('master', service, ROOM);
  const coins = () => service.state.accounts.ownerOf(owner.nameId)?.wallet.coins;
  const before = coins();
  // The owner and three bots would need four seats at a table for two.
  const config = { mode: 'coins', maxPlayers: 2, bots: 3, stake: 40 };
  const { data } = await owner.request('GAME_CREATE', { roomNo: ROOM, kind: 'ludo', config });
  expect(data.code).toBe('TABLE_FULL');
  expect(coins()).toBe(before);
  await owner.disconnect();
});

test('notifies the room when the seat of an absent player becomes free', async () => {
  const [owner, friend, other] = await Promise.all(
    ['Owner', 'Friend', 'Other'].map((name) => TestClient.enter(service, name, ROOM)),
  );
  const { gameId } = (await owner!.request('GAME_CREATE', { kind: 'xo' })).data;
  await friend!.request('GAME_JOIN', { gameId });
  // Leaving the room isn't leaving the game: the seat stays taken until the ticks below free it.
  await friend!.request('ROOM_LEAVE');
  service.state.games.tick(Date.now());
  // The time is an argument, so 121 seconds of absence pass without waiting.
  service.state.games.tick(Date.now() + 121_000);
  const left = await other!.nextPush('GAME_EVENT', ({ type }) => type === 'leave');
  expect(left.data).toMatchObject({ gameId });
  const { games } = (await other!.request('GAME_HUB')).data;
  expect(games).toMatchObject([{ gameId, players: 1 }]);
  await Promise.all([owner, friend, other].map((client) => client!.disconnect()));
});
