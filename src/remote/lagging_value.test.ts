import { beforeEach, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { LaggingValue } from './lagging_value';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
});

test('a late reply with the old value does not undo a recent change', async () => {
  const answers: ((text: string) => void)[] = [];
  const ask = () => new Promise<string>((resolve) => answers.push(resolve));
  const laggingText = new LaggingValue('a text', ask, 'old');
  laggingText.write(() => 'new');
  void laggingText.load();
  await device.clock.advance(9000);
  answers[0]?.('old');
  await device.clock.advance(0);
  expect(laggingText.value).toBe('new');

  // After a new request the server's value is shown, even without the change.
  await device.clock.advance(2500);
  answers.at(-1)?.('old');
  await device.clock.advance(0);
  expect(laggingText.value).toBe('old');

  // The server may have lagged even further behind, so the value is loaded once more, much later.
  const asked = answers.length;
  await device.clock.advance(30_000);
  answers.at(-1)?.('new');
  await device.clock.advance(60_000);
  expect([laggingText.value, answers.length]).toEqual(['new', asked + 1]);
});
