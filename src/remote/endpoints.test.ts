/*
 * Checks how stored references to pictures and message media become URLs, using the fake
 * platform's server addresses. Pictures yield a list of candidates whose order matters, while
 * message media yield one address or "".
 */
import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { setPlatform } from '../platform/platform';
import { messageMediaUrl, pictureUrls } from './endpoints';

/**
 * The order is that of the lookup: web, panel, then the users folder of the API.
 */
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
])('lists the URLs where a picture stored as %s may be found: %j', (raw, expected) => {
  setPlatform(fakePlatform());
  expect(pictureUrls(raw)).toEqual(expected);
});

// "sunset" has neither a dot nor a slash, so it isn't taken for an address. The ".." keeps the
// last path from counting as an app file; it is resolved against the API's users folder instead.
test.each([
  ['NULL', ''],
  ['0', ''],
  ['sunset', ''],
  ['javascript:alert(1).png', ''],
  ['data:text/html,<p>.', ''],
  ['intent://a.test/#Intent;end', ''],
  [' https://a.test/b c.png ', 'https://a.test/b%20c.png'],
  ['uploadsRoom/a.png', 'https://api.test/users/uploadsRoom/a.png'],
  ['assets/drawable/gift001.gif', '/assets/drawable/gift001.gif'],
  ['assets/../tunnel/http', 'https://api.test/users/tunnel/http'],
])(
  "photos in messages can come only from web addresses and the app's own files: %j becomes %j",
  (stored, address) => {
    setPlatform(fakePlatform());
    expect(messageMediaUrl(stored)).toBe(address);
  },
);
