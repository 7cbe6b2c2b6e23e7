/*
 * Renders chat markup to a static HTML string, so that the tests can check by pattern what a
 * browser would receive. They cover HTML that isn't allowed, smile labels and line direction, and
 * the limit on elements for huge messages.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { parseMarkup } from '../text/markup';
import { ChatMarkup } from './chat_markup';

/** Renders the markup, without the preload hints that React adds on servers. */
const drawn = (html: string) =>
  renderToStaticMarkup(createElement(ChatMarkup, { markup: parseMarkup(html) })).replace(
    /<link rel="preload" as="image" href="\/assets\/[^"]*"\/>/g,
    '',
  );

test('removes all HTML that is not allowed in a chat line', () => {
  const html = drawn(
    '<img src="//evil.example/smil05.png" onerror="x()"><iframe src="//evil.example"></iframe>' +
      '&lt;script&gt;<font color="red;background:url(//evil.example)" style="position:fixed">a</font>',
  );
  // The pattern skips closing tags, and the escaped script tag stays escaped text, so only
  // elements that were really created are collected.
  expect(new Set(html.match(/<(?!\/)\w+/g))).toEqual(new Set(['<span', '<img']));
  // Only the smile's file name survives from the foreign address; the image comes from the app's
  // own assets.
  expect(html.match(/src="[^"]*"/g)).toEqual(['src="/assets/images/smiles/smil05.png"']);
  expect(html).not.toMatch(/evil|onerror|position/);
});

test('labels smiles with the typed text until their names are loaded, and sets the direction of each line', () => {
  expect(drawn('مرحبا ;)<br><b>hello')).toMatch(/dir="rtl".*alt=";\)".*dir="ltr".*hello/);
});

test.each([':1.', '♥', 'a\n', 'word ', '<b>a</b>b', '<br>', '\n<u>:200.</u>'])(
  'limits the number of elements rendered for a huge message that repeats %j',
  (morsel) => {
    const html = drawn(morsel.repeat(5000));
    // Morsels without a smile match nothing, which counts as zero images.
    expect(html.match(/<img/g)?.length ?? 0).toBeLessThanOrEqual(50);
    expect(html.match(/<span/g)!.length).toBeLessThan(500);
    expect(html.replace(/<[^>]*>/g, '').length).toBeLessThan(2000);
  },
);
