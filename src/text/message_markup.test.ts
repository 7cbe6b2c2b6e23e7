/*
 * Checks how a message's extra data decides whether its text is kept as HTML or escaped and
 * wrapped in the sender's style. It also covers reading the quoted message and recognizing frames
 * of the old protocol.
 */
import { expect, test } from 'vitest';
import { markupToText, parseMarkup } from './markup';
import { isOldProtocolText, messageMarkup, messageReply } from './message_markup';

// Size 40 is limited to 24. The invalid color and size fall back to black and 15, and "yes"
// doesn't turn bold on, as only true and 1 do. A quoted message with empty text still causes
// escaping.
test.each([
  [{}, '<b>x</b>'],
  [{ style: {} }, "<font size='15px' color='#000000'>&lt;b&gt;x&lt;/b&gt;</font>"],
  [
    { style: { color: ' #ff00aa', size: '40', bold: '1', italic: true } },
    "<font size='24px' color='#FF00AA'><I><B>&lt;b&gt;x&lt;/b&gt;</B></I></font>",
  ],
  [
    { style: { color: "red' onclick='", fontSize: 'big', bold: 'yes' } },
    "<font size='15px' color='#000000'>&lt;b&gt;x&lt;/b&gt;</font>",
  ],
  [{ replyTo: { name: 'Ali', text: '' } }, '&lt;b&gt;x&lt;/b&gt;'],
])('converts a message with the extra data %j to HTML', (extra, html) => {
  expect(messageMarkup('<b>x</b>', extra)).toBe(html);
});

// The line break and space in the quote collapse into one space, whereas the message itself must
// survive escaping and parsing unchanged.
test('special characters are preserved in a reply and in the quoted message', () => {
  const reply_to = { name: `O'Neil "<b>"`, text: `it's\n <3 :) & "so"` };
  const extra = { reply_to, style: {} };
  expect(messageReply(extra)).toEqual({ name: reply_to.name, text: `it's <3 :) & "so"` });
  const html = messageMarkup("don't\n</font><b>", extra);
  expect(markupToText(parseMarkup(html))).toBe("don't\n</font><b>");
});

// "** Sfile **" passes the quick first check, but matches none of the full combinations of marks.
test.each([
  ['**1<Mv(@)Mv>2', true],
  ["<font size='15px'>**1&lt;Mv(@)Mv&gt;2</font>", true],
  ['*1*Sfile*', true],
  ['a Se(00)nD b fi(00)le', true],
  ['** Sfile **', false],
  ['', false],
])('detects whether %j is a frame of the old protocol', (html, isFrame) => {
  expect(isOldProtocolText(html)).toBe(isFrame);
});
