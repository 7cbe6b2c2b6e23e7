/*
 * Checks the HTML written for a message's style and reply, and the detection of old protocol
 * frames. One test sends that HTML back through messageOf, so writer and reader must agree on the
 * escaping.
 */
import { expect, test } from 'vitest';
import { messageOf } from './chat_message';
import { formatTextForLegacyView, looksLikeRawLegacyProtocol } from './legacy_view';
import { publicLine } from './testing';

// Size 40 is limited to 24, and "big" falls back to 15. A reply with empty text leaves no mark,
// but its presence still causes escaping.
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
])('a text that came with %j', (extra, html) => {
  expect(formatTextForLegacyView('<b>x</b>', extra)).toBe(html);
});

test('an answer and the message it answers come back as they were written', () => {
  // The line break and space collapse into one space, and the unpaired surrogate comes back as the
  // replacement character.
  const reply = { name: `O'Neil "<b>"`, text: `it's\n <3 :) & "so" ${'\ud83d'}` };
  const html = formatTextForLegacyView("don't\n</font><b>", { reply_to: reply, style: {} });
  const message = messageOf(publicLine({ Pup_Msg: html }));
  expect(message?.reply).toEqual({ nick: reply.name, text: `it's <3 :) & "so" \ufffd` });
  expect(message?.body.runs.map((run) => run.text)).toEqual(["don't\n</font><b>"]);
});

test.each([
  ['**1<Mv(@)Mv>2', true],
  ["<font size='15px'>**1&lt;Mv(@)Mv&gt;2</font>", true],
  ['*1*Sfile*', true],
  ['a Se(00)nD b fi(00)le', true],
  ['** Sfile **', false],
  ['', false],
])('whether %j is a frame of the old protocol', (html, isFrame) => {
  expect(looksLikeRawLegacyProtocol(html)).toBe(isFrame);
});
