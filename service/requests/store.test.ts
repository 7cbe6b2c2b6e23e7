/*
 * Drives one shared service through test clients and checks what the store answers to an account's
 * owner, a guest and a stranger in no room. The public HTTP catalogue is the reference for the
 * catalogue operations. Ownership is altered directly in the service's state to make an effect run
 * out.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../service';
import { TestClient } from '../test_client';

let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

test('the store shows everybody its catalogue, and members the unexpired effects of their account', async () => {
  const { data: shown } = await (await fetch(`${service.url}/v1/public/store_catalog`)).json();
  const owner = await TestClient.enterAs('owner', service, '2001');
  const guest = await TestClient.enter(service, 'Guest', '2001');
  const ask = async (client: TestClient, op: string) => (await client.request(op)).data;

  expect((await ask(guest, 'STORE_VDD_CATALOG')).items).toEqual(shown.vdd);
  expect((await ask(guest, 'STORE_ENTRANCE_CATALOG')).items).toEqual(shown.entrances);
  expect(shown.entrances).toMatchObject([{ id: 'falcon', price_coins: 120 }]);
  expect((await ask(owner, 'STORE_VDD_OWNED')).owned).toEqual([]);
  const entrances = { owned: ['falcon'], selected: 'falcon' };
  expect(await ask(owner, 'STORE_ENTRANCE_OWNED')).toMatchObject(entrances);
  expect(await ask(guest, 'STORE_ENTRANCE_OWNED')).toMatchObject({ owned: [], selected: '' });

  const account = service.state.accounts.ownerOf(owner.nameId)!;
  // A last day in the past takes the place of waiting. The test calls no tick in between, and the
  // same question must now find nothing owned and nothing selected.
  account.services.find(({ kind }) => kind === 'premium_entrance')!.lastDay = '2020-01-01';
  expect(await ask(owner, 'STORE_ENTRANCE_OWNED')).toMatchObject({ owned: [], selected: '' });
  await Promise.all([owner.disconnect(), guest.disconnect()]);
});

test('a client that claims a name without its password cannot see the effects of that account', async () => {
  const stranger = await TestClient.connect(service);
  await stranger.request('HELLO');
  // AUTH puts the client in no room, so the operation for members is refused with NOT_IN_ROOM
  // instead of listing any effects.
  await stranger.request('AUTH', { nickname: 'سلطان', guest: true });
  expect((await stranger.request('STORE_ENTRANCE_OWNED')).data.code).toBe('NOT_IN_ROOM');
  await stranger.disconnect();
});
