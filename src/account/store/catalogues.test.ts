/*
 * Runs `refreshCatalogues` on a simulated device and checks the result twice over: as raw values
 * under the storage keys, and as effects that `entranceCatalogue` reads back from them. Replies
 * come from two places: `onHttp` plays the public directory, and `answers` plays the room's
 * server, which is consulted after the directory. Each test starts with a fresh `TestRoom`, so
 * nothing stored by one test reaches the next.
 */
import { beforeEach, expect, test } from 'vitest';
import { reply } from '../../platform/fake/network';
import { TestRoom } from '../../session/testing';
import { refreshCatalogues } from './catalogue_refresh';
import { entranceCatalogue } from './entrance_catalogue';

let room: TestRoom;
const stored = (key: string) => room.device.storage.area('default').read(key);
/**
 * `ok: true` with at least one key counts as a complete reply, so a kind of item that `data`
 * leaves out is cleared, not kept.
 */
const serveCatalogue = (data: object) => {
  room.device.network.onHttp = () => reply({ ok: true, data });
};

beforeEach(() => {
  room = new TestRoom();
});

test('uses the built-in entrance effects until the server sends a catalogue, even an empty one', async () => {
  // A list is used even if the reply isn't marked as complete.
  room.device.network.onHttp = () => reply({ data: { packs: [{ id: 'p' }] } });
  await refreshCatalogues();
  expect(stored('kestro_vdd_pack_items')).toMatchObject([{ id: 'p' }]);
  // That reply had no list of entrances and wasn't marked complete, so nothing was stored for them
  // and the built-in effects still apply. The id is found because `find` trims it.
  expect(await entranceCatalogue.find(' entry_diamond_003 ')).toMatchObject({
    category: 'royal',
    priceCoins: 149_999,
    localAsset: 'assets/drawable/royal_dimond.png',
  });
  // The reply is complete but has no `entrances`, so an empty list is stored together with the
  // mark that it came from a server. Without that mark, the built-in effects would return.
  serveCatalogue({ vdd: [] });
  await refreshCatalogues();
  expect(await entranceCatalogue.all()).toEqual([]);
});

test('reads entrance effects, whichever field names the server uses', async () => {
  serveCatalogue({
    entrances: [
      {
        entrance_id: 7,
        name_ar: 'صقر',
        type: 'SVG',
        price: '1,500',
        price_coins: 0,
        vipOnly: false,
      },
      { id: 'plain', duration_ms: '6,000', vip_only: 'false' },
      'nothing',
    ],
  });
  await refreshCatalogues();
  // A price of 0 is skipped, so "1,500" is read as 1500. Only the boolean `false` lifts the VIP
  // limit; the text 'false' doesn't. The bare string is dropped.
  expect(await entranceCatalogue.all()).toMatchObject([
    {
      id: '7',
      titles: { ar: 'صقر', en: 'صقر' },
      effectType: 'svg',
      priceCoins: 1500,
      isVipOnly: false,
      durationMs: 4200,
    },
    { id: 'plain', effectType: 'gif', priceCoins: 99_999, isVipOnly: true, durationMs: 6000 },
  ]);
});

test('a sticker pack contains each sticker only once, even if the server lists it in several fields', async () => {
  const items = [{ id: 'c', premium: false }, { id: 'a' }, 5];
  serveCatalogue({ packs: [{ id: 'p', itemIds: null, item_ids: ['b', ' a ', ''], items }] });
  await refreshCatalogues();
  // The ids from both fields are trimmed, merged and sorted, while `items` keeps the order of the
  // reply, with "c" before "a".
  expect(stored('kestro_vdd_pack_items')).toMatchObject([
    { id: 'p', itemIds: ['a', 'b', 'c'], items: [{ id: 'c', premium: false }, { premium: true }] },
  ]);
});

test("the room's server says which items the user owns, and invalid replies don't change the list", async () => {
  serveCatalogue({ entrances: [{ id: 'falcon' }, { id: 'moon' }] });
  await room.connect();
  const { answers } = room.server;
  answers.STORE_VDD_CATALOG = () => ['ANY', { catalog: [{ id: 'oud' }] }];
  answers.STORE_VDD_PACKS = () => ['ANY', { packs: 'none', items: [{ id: 'p' }] }];
  answers.STORE_ENTRANCE_CATALOG = () => ['ANY', { items: [] }];
  answers.STORE_VDD_OWNED = () => ['ANY', { owned: [' b', 'a', 'b', ''] }];
  answers.STORE_VDD_PACKS_OWNED = () => ['ANY', { owned_packs: [3] }];
  answers.STORE_ENTRANCE_OWNED = () => ['ANY', { owned: ['moon'], selected_id: 'moon' }];
  await refreshCatalogues();
  const own = () => [
    stored('kestro_vdd_owned_items'),
    stored('kestro_vdd_owned_packs'),
    stored('kestro_premium_entrance_owned'),
    stored('kestro_premium_entrance_selected'),
  ];
  // Owned ids are stored trimmed, sorted and without duplicates or blanks, and the number 3
  // becomes text.
  expect(own()).toEqual([['a', 'b'], ['3'], ['moon'], 'moon']);
  expect(stored('kestro_vdd_catalog_items')).toMatchObject([{ id: 'oud', title: 'oud' }]);
  expect(stored('kestro_vdd_pack_items')).toEqual([]);
  expect(await entranceCatalogue.all()).toHaveLength(2);

  room.device.network.onHttp = () => reply('<html>');
  answers.STORE_VDD_OWNED = () => ['ERR', { code: 'SERVER_ERROR', owned: [] }];
  answers.STORE_VDD_PACKS_OWNED = () => ['ANY', {}];
  answers.STORE_ENTRANCE_OWNED = () => null;
  // Not awaited yet: one request gets no answer, so the simulated clock has to move on after that
  // request has gone out.
  const refreshed = refreshCatalogues();
  await expect.poll(() => room.server.dataOf('STORE_ENTRANCE_OWNED').length).toBe(2);
  await room.device.clock.advance(12_000);
  await refreshed;
  expect(own()).toEqual([['a', 'b'], ['3'], ['moon'], 'moon']);
  expect(await entranceCatalogue.all()).toHaveLength(2);

  // Unlike an empty catalogue, an empty list of owned effects is accepted, and the selection is
  // cleared with it.
  answers.STORE_ENTRANCE_OWNED = () => ['ANY', { owned: [] }];
  await refreshCatalogues();
  expect((await own()).slice(2)).toEqual([[], '']);
});
