/*
 * Computes the links of every phone in a room separately and compares the results, since phones
 * must agree on their links without negotiating them.
 */
import { expect, test } from 'vitest';
import { chooseMeshLinks, type MeshMembers, sendsOfferTo } from './mesh_links';

/**
 * Ids run from 1000 down to 801, so the speakers have the highest ids and the listeners aren't in
 * ascending order.
 */
const crowd = Array.from({ length: 200 }, (_, index) => 1000 - index);
const [first, second] = crowd as [number, number];
const speakers = [first, second];
const listeners = crowd.slice(2);
const membersFor = (own: number): MeshMembers => ({ ownNameId: own, speakers, listeners });

test('in a crowded room some listeners are linked to every speaker, and no phone has more than 30 links', () => {
  const links = new Map(crowd.map((own) => [own, chooseMeshLinks(membersFor(own))]));
  for (const [own, others] of links) {
    expect(others.size).toBeLessThanOrEqual(30);
    for (const other of others) expect(links.get(other)).toContain(own);
  }
  const counts = listeners.map((own) => links.get(own)!.size);
  // The limit of 31 members leaves room for 29 listeners beside the two speakers, here 801 to 829.
  // Each speaker then has 30 links.
  expect(counts.filter((count) => count === speakers.length)).toHaveLength(29);
  expect(counts.filter((count) => count === 0)).toHaveLength(listeners.length - 29);
  expect(links.get(first)).toContain(second);
});

test('of two phones with a link, exactly one sends the offer', () => {
  for (const own of crowd) {
    for (const other of chooseMeshLinks(membersFor(own))) {
      // Between the two speakers, 999 sends the offer to 1000.
      expect(sendsOfferTo(other, membersFor(own))).toBe(!sendsOfferTo(own, membersFor(other)));
    }
  }
});

test('there are no links while nobody speaks', () => {
  expect(chooseMeshLinks({ ownNameId: 1, speakers: [], listeners: [1, 2, 3] }).size).toBe(0);
});
