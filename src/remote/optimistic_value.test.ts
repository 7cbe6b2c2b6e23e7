/*
 * Checks on a fake clock how long a written value outlasts older answers from the server, with
 * each answer given by hand.
 */
import { beforeEach, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { OptimisticValue } from './optimistic_value';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
});

test('an answer may be as old as its question, however long it takes', async () => {
  const answers: ((text: string) => void)[] = [];
  const ask = () => new Promise<string>((resolve) => answers.push(resolve));
  const told = new OptimisticValue('a text', ask, 'old');
  told.write(() => 'new');
  void told.load();
  // By now the write is older than SERVER_LAG_MS (8000) and no longer counts as recent. Only the
  // copy that load() took before asking still puts 'new' over the late 'old'.
  await device.clock.advance(9000);
  answers[0]?.('old');
  await device.clock.advance(0);
  expect(told.value).toBe('new');

  // Asked anew, the server's word holds, whatever it is.
  await device.clock.advance(2500);
  answers.at(-1)?.('old');
  await device.clock.advance(0);
  expect(told.value).toBe('old');

  // It may have been further behind: it is asked once more, much later.
  const asked = answers.length;
  await device.clock.advance(30_000);
  answers.at(-1)?.('new');
  await device.clock.advance(60_000);
  expect([told.value, answers.length]).toEqual(['new', asked + 1]);
});
