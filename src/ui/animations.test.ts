import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

/**
 * The bytes at the start of each frame's header. The frame's duration follows at offset 4, in
 * hundredths of a second.
 */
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

// Browsers play GIFs at the specified speed. A chat full of hectic smiles is tiring, and drains the battery.
test('animated images show each frame for at least 90 ms', () => {
  const files = readdirSync(ASSETS, { recursive: true, encoding: 'utf8' });
  const animated = files.filter((file) => file.endsWith('.gif'));
  expect(animated.length).toBeGreaterThan(96);
  expect(animated.filter((file) => shortestFrame(file) < 90)).toEqual([]);
});
