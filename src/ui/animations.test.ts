import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

/** What comes before the duration of a frame, in hundredths of a second. */
const FRAME_HEADER = Buffer.from('21f904', 'hex');
const ASSETS = new URL('../../public/assets/', import.meta.url);

function shortestFrame(file: string): number {
  const bytes = readFileSync(new URL(file, ASSETS));
  let shortest = Number.POSITIVE_INFINITY;
  for (
    let position = bytes.indexOf(FRAME_HEADER);
    position >= 0;
    position = bytes.indexOf(FRAME_HEADER, position + 1)
  ) {
    shortest = Math.min(shortest, 10 * bytes.readUInt16LE(position + 4));
  }
  return shortest;
}

// The browser plays them as they are, and a chat full of hectic smiles tires eyes and batteries.
test('no animated picture of the app shows a frame for less than 90 ms', () => {
  const files = readdirSync(ASSETS, { recursive: true, encoding: 'utf8' });
  const animated = files.filter((file) => file.endsWith('.gif'));
  expect(animated.length).toBeGreaterThan(96);
  expect(animated.filter((file) => shortestFrame(file) < 90)).toEqual([]);
});
