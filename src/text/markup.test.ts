/*
 * Checks how chat HTML becomes a flat list of styled texts and smiles, mostly by comparing a
 * compact summary of that list. The remaining tests cover plain-text input, the smile that stands
 * alone on its line, and the time that huge repetitive lines take.
 */
import { expect, test } from 'vitest';
import { loneAnimatedSmile, type Markup, parseMarkup, textToMarkup } from './markup';
import { messageText } from './message_text';
import { firstSmileCode } from './plain_text';
import { publicMessage } from './testing';

/** Summarizes the runs for comparisons: each text with its styles, and each smile as its number. */
function summarize(markup: Markup): readonly unknown[] {
  // Style values keep a fixed order: b, i, u, color, size. Unset ones are dropped, so bold red
  // text "x" becomes ['x', 'b', '#FF0000'], and text without any style becomes a bare string.
  return markup.map((run) => {
    if ('smile' in run) return run.smile;
    const { bold, italic, underline, color, size } = run.style;
    const styles = [bold && 'b', italic && 'i', underline && 'u', color, size].filter(Boolean);
    return styles.length ? [run.text, ...styles] : run.text;
  });
}

// A size above the maximum is divided by 2.2, so 40px gives 40 / 2.2, while 8 is raised to 11; the
// inner font inherits the red of the outer one. In "80AABBCC" the alpha digits 80 move to the end.
// With 60 smiles, 50 are kept and the rest share one "…", because blank text and line breaks don't
// end the omission. "Bye" does end it, so a second "…" follows there.
test.each([
  ['a <b>b<i>c</b>d</i><u>e</u>', ['a ', ['b', 'b'], ['c', 'b', 'i'], ['d', 'i'], ['e', 'u']]],
  [
    "<font size='40px' color='#F00'>x<font size=8>y</font></font>z",
    [['x', '#FF0000', 40 / 2.2], ['y', '#FF0000', 11], 'z'],
  ],
  ['<font color="url(//x)" size="-1">a</font>', ['a']],
  ['<font color="80AABBCC">a</font>', [['a', '#AABBCC80']]],
  ['<br><p>a</p><p>b</p>c<br><br>', ['a\nb\nc']],
  ['<script>a</script><a href="javascript:x" onclick=":1.">b</a><svg/onload=x>', ['ab']],
  ['I <3 you &lt;b&gt; &amp;lt;', ['I <3 you <b> &lt;']],
  [':7.:))):07.:300.&amp;)', [7, 203, '):07.:300.&)']],
  [':((;)', [122, 207]],
  ['We meet at 10:30. Bring tea', ['We meet at 10:30. Bring tea']],
  ['2:255. ٣:12. 10 :30.', ['2:255. ٣:12. 10 ', 30]],
  ['Room 5:7. in 2026:12.', ['Room 5', 7, ' in 2026', 12]],
  ['hello:12.5', ['hello', 12, '5']],
  ['Status:OK cost:$5 :))x :)ok', ['Status:OK cost:$5 ', 203, 'x ', 193, 'ok']],
  ['I♥you:P.', ['I', 97, 'you', 234, '.']],
  [':1. '.repeat(60), [...Array(49).fill([1, ' ']).flat(), 1, ' …']],
  [`${':1.'.repeat(60)}<br>:)<b>Bye :2.:3.`, [...Array(50).fill(1), '…\n', ['Bye …', 'b']]],
  [
    "<img src='asset:assets/images/smiles/smil200.gif'><img src='http://x/a.png' alt='me:)'>",
    [200, 'me', 193],
  ],
])('parses the HTML %j into styled text and smiles', (html, runs) => {
  expect(summarize(parseMarkup(html))).toEqual(runs);
});

test('in plain text, smiles are recognized, but tags and entities stay as typed', () => {
  expect(summarize(textToMarkup('<b>&lt; :)'))).toEqual(['<b>&lt; ', 193]);
});

// The spaces around the smile don't count, because runs that are blank after trimming are filtered
// out first. The rejected lines hold a smile that isn't animated, two smiles, a smile beside a
// letter, and nothing.
test('finds an animated smile that is the only content of a line, ignoring tags and spaces', () => {
  expect(loneAnimatedSmile(parseMarkup('<font color=#000000> <B>:)</B> </font>'))?.smile).toBe(193);
  for (const html of [':5.', ':):)', 'a:)', '']) {
    expect(loneAnimatedSmile(parseMarkup(html)), html).toBeNull();
  }
});

const LENGTH = 200_000;
/**
 * Beginnings of tags, attributes, entities, smile codes and replies, many of them left unclosed,
 * so that a pattern has to search far ahead for an end that never comes.
 */
const SNIPPETS = [
  '<',
  '<b',
  '<b>',
  '<b><i>',
  '</b>',
  '<font color=red>',
  '<font a="',
  "<img alt='",
  '<p>',
  '<br ',
  '&',
  '&amp;',
  ':',
  ':1',
  ':)',
  ':1.',
  ' ',
  '\n',
  '↪ a:',
  '↪ ',
  '<kq-reply nick="',
  'smil0',
  '0',
  'a',
  'a=',
  '<b>a</b>',
];

// Guards against catastrophic backtracking, which would take minutes on these lines.
test.each(SNIPPETS)('parses a huge line that repeats %j without delay', (snippet) => {
  // `repeat` drops the fraction of the count, so each line has nearly the same length: 66,666
  // times "<b>", or 200,000 times "<".
  const repeated = snippet.repeat(LENGTH / snippet.length);
  for (const html of [
    repeated,
    `<font ${repeated}>`,
    `<img src="${repeated}">`,
    `↪ a:${repeated}`,
    `<kq-reply ${repeated}`,
  ]) {
    // The results of this call and the next are ignored; they only have to finish quickly. This
    // one runs the reply patterns and the old protocol check too.
    messageText(publicMessage({ body: html }));
    firstSmileCode(html);
    expect(parseMarkup(html).length).toBeLessThan(1100);
  }
});
