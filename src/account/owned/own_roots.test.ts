/*
 * Runs OwnRoots against a fake network that answers the room list and each room's root request
 * separately. The first test changes the set of refused rooms between refreshes, to tell a partial
 * failure from a complete one. The second checks the ids made up for roots that come without one.
 */
import { expect, test } from 'vitest';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { reply } from '../../platform/fake/network';
import { setPlatform } from '../../platform/platform';
import { OwnRoots } from './own_roots';

/**
 * The room with the empty number is dropped before roots are requested, so only rooms 1 and 2
 * count.
 */
const ROOMS = [{ number: 1, network_id: 4 }, { number: '' }, { number: 2 }];

test('if the server refuses to list the roots of one room, the roots of other rooms are still shown', async () => {
  const device = fakePlatform();
  setPlatform(device);
  const refused = new Set(['2']);
  device.network.onHttp = ({ url }) => {
    const room = new URL(url).searchParams.get('roomNumber');
    if (url.endsWith('/rooms')) return reply({ ok: true, data: ROOMS });
    if (room === null || refused.has(room)) return reply({ ok: false, error: 'NO' }, 403);
    // The bits 101 are set at positions 0 and 2, hence the powers [0, 2] below.
    return reply({ ok: true, data: [{ id: `of ${room}`, sla7yat: ' 101 ' }] });
  };
  const roots = new OwnRoots();
  const ids = () => roots.visibleRoots.map(({ id }) => id);
  await roots.list.open();
  expect(roots.visibleRoots).toMatchObject([
    { id: 'of 1', name: 'Root', roomNumber: '1', networkId: '4', powers: [0, 2] },
  ]);
  expect([roots.unavailableRooms, roots.list.isOutdated]).toEqual([['2'], false]);

  refused.add('1');
  await roots.list.refresh();
  // With both rooms refused, the load yields null, so the earlier rows stay and the list counts as
  // outdated.
  expect([ids(), roots.list.isOutdated]).toEqual([['of 1'], true]);
  refused.clear();
  await roots.list.refresh();
  expect([ids(), roots.unavailableRooms, roots.list.isOutdated]).toEqual([
    ['of 1', 'of 2'],
    [],
    false,
  ]);
});

test('roots without an id are listed separately, even if two rooms have roots with the same name', async () => {
  const device = fakePlatform();
  setPlatform(device);
  device.network.onHttp = ({ url }) =>
    reply({
      ok: true,
      data: url.endsWith('/rooms') ? ROOMS : [{ name: 'Amal' }, { name: 'Omar' }],
    });
  const roots = new OwnRoots();
  await roots.list.open();
  expect(roots.visibleRoots.map(({ name }) => name)).toEqual(['Amal', 'Omar', 'Amal', 'Omar']);
  // The ids combine room number and name, such as "1 Amal" and "2 Amal".
  expect(new Set(roots.visibleRoots.map(({ id }) => id)).size).toBe(4);
});
