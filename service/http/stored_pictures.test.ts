/*
 * Checks that a full picture store takes space from the sender who fills it.
 */
import Fastify from 'fastify';
import { expect, test } from 'vitest';
import { StoredPictures } from './stored_pictures';

test("if a member uploads too many pictures, only that member's oldest pictures are deleted", () => {
  const pictures = new StoredPictures(Fastify(), 'photos', 10);
  const add = (sender: string) => pictures.add(Buffer.from('GIF89a'), sender) ?? '';
  const [amal, omar] = [add('Amal'), add('Omar')];
  const greedy = Array.from({ length: 30 }, () => add('Greedy'));
  expect([amal, omar].map((path) => pictures.has(path))).toEqual([true, true]);
  // Of 10 places, Amal and Omar hold one each, so 10 - 2 = 8 remain for the newest pictures of
  // Greedy.
  expect(greedy.filter((path) => pictures.has(path))).toEqual(greedy.slice(-8));
});
