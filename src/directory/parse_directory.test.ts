/*
 * Pins down how leniently the service's JSON is read. Most cases pass a single room with a few raw
 * fields through `readRoom` and compare the fields that matter. The last two tests cover whole
 * responses: which bodies are acceptable, and which entries are dropped.
 */
import { expect, test } from 'vitest';
import type { DirectoryRoom } from '../model/directory';
import { parseDirectory } from './parse_directory';

/**
 * Parses a list with just this room. The number 7 is a default that keeps the room from being
 * dropped for lack of a number; `room` is spread after it and could override it.
 */
function readRoom(room: object): DirectoryRoom | undefined {
  return parseDirectory({ networks: '[]', rooms: JSON.stringify([{ number: 7, ...room }]) })
    .rooms[0];
}

// Each case gives the raw fields and the fields expected from them. Names may be encoded in
// several layers: `R%2526B` becomes `R%26B` and then `R&B`. A plus sign is a space only in some
// positions, so "18+" and "+18" keep theirs. Empty texts and the text "null" count as missing,
// which is why the next key in line is used: with an empty `style_mob`, the color comes from
// `color_1`.
test.each<[string, object, Partial<DirectoryRoom>]>([
  ['a URL-encoded name', { name_en: 'Caf%C3%A9+Lounge' }, { nameEn: 'Café Lounge' }],
  [
    'a name encoded twice',
    { name_en: 'R%2526B &amp;quot;live&amp;quot;' },
    { nameEn: 'R&B "live"' },
  ],
  ['a literal plus sign', { name_en: 'Chat 18+' }, { nameEn: 'Chat 18+' }],
  ['a plus sign at the beginning', { name_en: '+18' }, { nameEn: '+18' }],
  ['a plus sign at the end', { name_en: 'Tea+Music+' }, { nameEn: 'Tea Music+' }],
  [
    'numeric character references',
    { name_en: 'L&#039;amour &#x26; Moi &#128512; &#8238;' },
    { nameEn: "L'amour & Moi 😀" },
  ],
  ['a literal percent sign', { name_ar: 'خصم 100%' }, { nameAr: 'خصم 100%' }],
  ['only a title', { title: 'Tea' }, { nameAr: 'Tea', nameEn: 'Tea', description: 'Tea' }],
  ['only a name', { name_ar: 'شاي' }, { nameEn: '', description: 'شاي' }],
  [
    'numeric fields',
    { size: 150, count: 3, prc: 2 },
    { capacity: 150, memberCount: 3, lock: 'door' },
  ],
  [
    '"null" in empty fields',
    { title: 'Tea', disable_user1: 'null', url_setting: 'null', img: 'a.png', style: 'null' },
    { description: 'Tea', imagePath: 'a.png', color: '#808080' },
  ],
  ['no other fields', {}, { memberCount: 0, lock: 'open', color: '#808080', networkId: '' }],
  [
    'older keys',
    { netid: 4, img: 'a.png', style_mob: '', color_1: '#123456' },
    { networkId: '4', imagePath: 'a.png', color: '#123456' },
  ],
])('parses a room with %s', (_case, room, expected) => {
  // Compares only the fields named in the case, so a new field in `DirectoryRoom` doesn't affect
  // the table. The expected number is a string although the JSON has a numeric 7.
  expect(readRoom(room)).toMatchObject({ number: '7', ...expected });
});

// The two texts are treated differently because rooms are usable without networks, but not the
// other way round.
test('accepts a response without networks, but rejects one without a list of rooms', () => {
  // An object instead of a list, an empty body, and a page that isn't JSON all count as no
  // networks.
  for (const networks of ['{"data":{}}', '', '<html>']) {
    expect(parseDirectory({ networks, rooms: '[{"number":7}]' }).rooms).toHaveLength(1);
  }
  // Throwing matters here: an empty result would look like a successful fetch and wipe the rooms
  // that are already displayed.
  for (const rooms of ['{"data":{}}', '<html>']) {
    expect(() => parseDirectory({ networks: '[]', rooms })).toThrow();
  }
});

// Of these five entries, only the first survives. The second repeats id 1, the third has no id,
// and 5 and null aren't objects.
test('parses networks, but drops duplicates and those without an id', () => {
  const networks = [{ id: 1, name_en: 'R&amp;quot;B' }, { id: 1 }, { name_en: 'No id' }, 5, null];
  const { networks: read } = parseDirectory({
    networks: JSON.stringify({ data: networks }),
    rooms: '[]',
  });
  expect(read).toHaveLength(1);
  // A network's name is decoded less deeply than a room's: `&amp;quot;` becomes `&quot;` and stays
  // that way, whereas the same text in a room's name ends as a quotation mark.
  expect(read[0]).toMatchObject({ id: '1', nameEn: 'R&quot;B', isSpecial: false });
});
