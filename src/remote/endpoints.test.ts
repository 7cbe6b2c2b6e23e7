import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { usePlatform } from '../platform/platform';
import { mediaAddresses } from './endpoints';

const places = (path: string) => [
  `https://web.test/${path}`,
  `https://panel.test/${path}`,
  `https://api.test/users/${path}`,
];

test.each([
  ['0', []],
  [' null ', []],
  ['https://a.test/b', ['https://a.test/b']],
  ['\\\\a.test\\b', ['https://a.test/b']],
  ['data:image/png;base64,AA', ['data:image/png;base64,AA']],
  ['uploadsRoom\\a.png', places('uploadsRoom/a.png')],
  ['/x/a.png', [...places('x/a.png'), ...places('uploadsRoom/a.png')]],
])('the stored picture %s may be at %j', (raw, expected) => {
  usePlatform(fakePlatform());
  expect(mediaAddresses(raw)).toEqual(expected);
});
