import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { parseMarkup } from '../text/markup';
import { ChatMarkup } from './chat_markup';

/** Without the hints that a server would send for the pictures. */
const drawn = (html: string) =>
  renderToStaticMarkup(createElement(ChatMarkup, { markup: parseMarkup(html) })).replace(
    /<link rel="preload" as="image" href="\/assets\/[^"]*"\/>/g,
    '',
  );

test('only what is allowed in a line comes onto the screen', () => {
  const html = drawn(
    '<img src="//evil.example/smil05.png" onerror="x()"><iframe src="//evil.example"></iframe>' +
      '&lt;script&gt;<font color="red;background:url(//evil.example)" style="position:fixed">a</font>',
  );
  expect(new Set(html.match(/<(?!\/)\w+/g))).toEqual(new Set(['<span', '<img']));
  expect(html.match(/src="[^"]*"/g)).toEqual(['src="/assets/images/smiles/smil05.png"']);
  expect(html).not.toMatch(/evil|onerror|position/);
});

test('a smile says what was typed, and each line runs the way of its letters', () => {
  expect(drawn('مرحبا ;)<br><b>hello')).toMatch(/dir="rtl".*alt=";\)".*dir="ltr".*hello/);
});

test.each([':1.', '♥', 'a\n', 'word ', '<b>a</b>b', '<br>', '\n<u>:200.</u>'])(
  'a message of nothing but %j costs a phone no more than an ordinary long one',
  (morsel) => {
    const html = drawn(morsel.repeat(5000));
    expect(html.match(/<img/g)?.length ?? 0).toBeLessThanOrEqual(50);
    expect(html.match(/<span/g)!.length).toBeLessThan(500);
    expect(html.replace(/<[^>]*>/g, '').length).toBeLessThan(2000);
  },
);
