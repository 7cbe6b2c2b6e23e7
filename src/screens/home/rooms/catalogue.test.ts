import { expect, test } from 'vitest';
import type { RoomRow } from '../../../model/directory';
import { readCatalogue } from './catalogue';

function readRoom(room: object): RoomRow | undefined {
  return readCatalogue({ networks: '[]', rooms: JSON.stringify([{ number: 7, ...room }]) })
    .rooms[0];
}

test.each<[string, object, Partial<RoomRow>]>([
  ['an encoded name', { name_en: 'Caf%C3%A9+Lounge' }, { All_nameen: 'Café Lounge' }],
  [
    'a name encoded twice',
    { name_en: 'R%2526B &amp;quot;live&amp;quot;' },
    { All_nameen: 'R&B "live"' },
  ],
  ['a percent sign of its own', { name_ar: 'خصم 100%' }, { All_namear: 'خصم 100%' }],
  ['only a title', { title: 'Tea' }, { All_namear: 'Tea', All_nameen: 'Tea', All_desc: 'Tea' }],
  ['only a name', { name_ar: 'شاي' }, { All_nameen: '', All_desc: 'شاي' }],
  ['numbers', { size: 150, count: 3, prc: 2 }, { All_size: '150', All_count: '3', All_lock: '2' }],
  ['nothing', {}, { All_count: '0', All_lock: '0', All_style: '#808080', All_netid: '' }],
  [
    'older keys',
    { netid: 4, img: 'a.png', style_mob: '', color_1: '#123456' },
    { All_netid: '4', All_image: 'a.png', All_style: '#123456' },
  ],
])('reads a room with %s', (_case, room, expected) => {
  expect(readRoom(room)).toMatchObject({ All_number: '7', ...expected });
});

test('reads networks, and leaves out what has no key or comes twice', () => {
  const networks = [{ id: 1, name_en: 'R&amp;quot;B' }, { id: 1 }, { name_en: 'No id' }, 5, null];
  const { networks: rows } = readCatalogue({
    networks: JSON.stringify({ data: networks }),
    rooms: '[]',
  });
  expect(rows).toHaveLength(1);
  expect(rows[0]).toMatchObject({ Web_id: '1', Web_name_en: 'R&quot;B', Web_type: '0' });
});
