/*
 * Checks the conversion of chat HTML to plain text, the search for the first smile code, and the
 * splitting of text at names.
 */
import { expect, test } from 'vitest';
import { firstSmileCode, plainText, plainTextWithSmiles, splitAtNames } from './plain_text';

// Alt text wins over data-code, and only a .png source yields a smile code. Entities are decoded
// once, after the tags are removed, so "&lt;b&gt;" survives as visible text.
test.each([
  ['', ''],
  [' \t\n ', ''],
  ['<p>Hi</p><p>there</p>', 'Hi\nthere'],
  ['a<br/>b<BR>c<br />d', 'a\nb\nc\nd'],
  ['a<br><br><br>b', 'a\n\n\nb'],
  ['<p class="x">one</p>', 'one'],
  ['<img alt=":5.">', ':5.'],
  ["<img src='asset:assets/images/smiles/smil05.png'/>", ':5.'],
  ['<IMG ALT="photo" data-code=":7.">', 'photo'],
  ['<img src="smil200.gif">', ''],
  ['hello:12.world', 'hello :12. world'],
  ['We meet at 10:30. Bring tea', 'We meet at 10:30. Bring tea'],
  ['a \t  b', 'a b'],
  ['&amp;lt;b&amp;gt; &amp;#39; &copy;', '&lt;b&gt; &#39; &copy;'],
  ['&lt;b&gt;&nbsp;&quot;x&quot;', '<b> "x"'],
  ['I <3 you, 5 > 4', 'I <3 you, 5 > 4'],
  ['an open <b', 'an open <b'],
])('extracts the plain text of %j', (html, text) => {
  expect(plainTextWithSmiles(html)).toBe(text);
});

test('plain text omits images, but keeps typed smile codes', () => {
  expect(plainText('<b>a:1.</b><img alt=":5."><br>b')).toBe('a:1.\nb');
});

// A typed code keeps its zeros, but one from an image source loses them: "smil007.png" gives
// ":7.". The port in an address is part of an attribute, so it isn't searched.
test.each([
  ['a :012. b', ':012.'],
  ['<img src="smil007.png">', ':7.'],
  ['<img src="http://x:80.example/a.png">', ''],
  ['at 10:30. none', ''],
  ['a :200. b', ''],
])('finds the code of the first smile in %j', (html, code) => {
  expect(firstSmileCode(html)).toBe(code);
});

test('splits text at names that are whole words, preferring longer names', () => {
  // Names must land on odd indexes, hence the empty strings where the text starts or ends with a
  // name.
  expect(splitAtNames('Ali B. and Ali', ['Ali', 'Ali B.'])).toEqual([
    '',
    'Ali B.',
    ' and ',
    'Ali',
    '',
  ]);
  // Empty names are filtered out, as an empty pattern would split the text between its letters.
  expect(splitAtNames('text', ['', ''])).toEqual(['text']);
  // A name within a longer word doesn't count.
  expect(splitAtNames('تم كتم نورا', ['نور'])).toEqual(['تم كتم نورا']);
  expect(splitAtNames('Abu Ali', ['Ali', 'Abu Ali'])).toEqual(['', 'Abu Ali', '']);
});
