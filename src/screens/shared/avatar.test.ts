/*
 * Checks `Avatar` by rendering it to static HTML and comparing the strings. The first test covers
 * what the nickname and the icon contribute, the second the address that a stored photo gets in
 * `src`.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { Avatar } from './avatar';

const render = (name: string, icon = '0') => {
  setPlatform(fakePlatform());
  return renderToStaticMarkup(createElement(Avatar, { photo: '', icon, name, size: 40 }));
};

test('the nickname determines the color of an avatar without a photo or an icon', () => {
  // The letter is drawn on a canvas, which only browsers have.
  const context = { scale() {}, fillText() {} };
  const canvas = { getContext: () => context, toDataURL: () => 'data:,' };
  vi.stubGlobal('document', { createElement: () => canvas });
  // Neither capitals nor surrounding spaces may change the avatar.
  expect(render(' OMAR ')).toBe(render('Omar'));
  const people = ['Omar', 'Huda', 'Sami', 'Maya', 'Ali', 'Dalia', 'Youssef', 'Sara', 'guest1'];
  // Different names may share a color, so four distinct results among the nine names are enough.
  expect(new Set(people.map((name) => render(name))).size).toBeGreaterThan(3);
  // Once an icon is chosen, the name must leave no trace in the markup.
  expect(render('Omar', 'us5')).toBe(render('Huda', 'us5'));
});

test.each([
  ['assets/images/icons/mic.png', '/assets/images/icons/mic.png'],
  // Tries to reach the gateway's video proxy, which doesn't check how large a picture is.
  ['assets/../video?url=//a.test/huge.png', 'https://api.test/users/video?url=//a.test/huge.png'],
  ['https://a.test/a.png', 'https://a.test/a.png'],
  ["'/uploads/a.png'", 'https://api.test/users/uploads/a.png'],
  ['http://api.test:8080/users/a.png?b=1', 'https://api.test/users/a.png?b=1'],
])('loads the member photo %s from %s', (photo, expectedUrl) => {
  setPlatform(fakePlatform());
  const html = renderToStaticMarkup(
    createElement(Avatar, { photo, icon: '0', name: 'Omar', size: 40 }),
  );
  // The closing quote is part of the match, so an address with anything appended fails.
  expect(html).toContain(`src="${expectedUrl}"`);
});
