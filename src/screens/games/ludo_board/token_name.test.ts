/*
 * Checks that the cell numbers read to screen reader users agree with the cells on which tokens
 * are drawn.
 */
import { expect, test } from 'vitest';
import { HOME_STEPS, RING_LENGTH, tokenCell } from './cells';
import { tokenName } from './token_name';

test('on the shared ring, tokens have the same cell number only if they are on the same cell', () => {
  const cells = new Map<string, Set<string>>();
  for (const corner of [0, 1, 2, 3]) {
    for (let steps = 0; steps < HOME_STEPS; steps += 1) {
      const name = tokenName('', corner, steps);
      cells.set(name, (cells.get(name) ?? new Set()).add(String(tokenCell(corner, 0, steps))));
    }
  }
  expect(cells.size).toBe(HOME_STEPS);
  // The last cells before home differ for each player.
  const shared = [...cells.values()].slice(0, RING_LENGTH);
  // Corner 0 comes first and a Map keeps insertion order, so the first 52 entries are the ring's
  // names.
  expect(shared.every(({ size }) => size === 1)).toBe(true);
});
