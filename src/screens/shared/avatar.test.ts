import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { Avatar } from './avatar';

test.each([
  ['assets/images/icons/mic.png', '/assets/images/icons/mic.png'],
  // Tries to reach the gateway's video proxy, which doesn't check how large a picture is.
  ['assets/../video?url=//a.test/huge.png', 'https://api.test/users/video?url=//a.test/huge.png'],
  ['https://a.test/a.png', 'https://a.test/a.png'],
  ["'/uploads/a.png'", 'https://api.test/users/uploads/a.png'],
  ['http://api.test:8080/users/a.png?b=1', 'https://api.test/users/a.png?b=1'],
])('loads the member photo %s from %s', (photo, expectedUrl) => {
  setPlatform(fakePlatform());
  const html = renderToStaticMarkup(createElement(Avatar, { photo, icon: '0', size: 40 }));
  expect(html).toContain(`src="${expectedUrl}"`);
});
