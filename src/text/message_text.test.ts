/*
 * Checks that a quoted message is separated from the answer, whether it comes in a tag or after an
 * arrow, and that parsed lines are cached.
 */
import { expect, test } from 'vitest';
import { markupToText } from './markup';
import { messageText } from './message_text';
import { publicMessage } from './testing';

const knownReply = { name: 'Omar', text: 'Coming?' };

// A lone "%" can't be decoded, so it stays as written. An arrow line needs a line break after the
// quote and a name of at most 64 characters; otherwise it remains ordinary text.
test.each([
  ["<kq-reply nick='O%27N' text=\"it's\"></kq-reply>hi", { name: "O'N", text: "it's" }, 'hi'],
  ['<kq-reply nick="" text=""></kq-reply>hi', null, 'hi'],
  ['<kq-reply nick="%" text="100%"></kq-reply>hi', { name: '%', text: '100%' }, 'hi'],
  [' ↪ Ali : <b>how</b> are you<BR/>fine\nok', { name: 'Ali', text: 'how are you' }, 'fine\nok'],
  ['↪ Ali: how are you', null, '↪ Ali: how are you'],
  [`↪ ${'a'.repeat(65)}: q\nx`, null, `↪ ${'a'.repeat(65)}: q\nx`],
])('separates the quoted message from the text in %j', (body, reply, answer) => {
  const message = messageText(publicMessage({ body }));
  expect(message?.reply).toEqual(reply);
  expect(markupToText(message?.text ?? [])).toBe(answer);
  // A reply stored with the line takes precedence over one found in its body.
  expect(messageText(publicMessage({ body, reply: knownReply }))?.reply).toEqual(knownReply);
});

// The cache is keyed by the line object, so a copy with a new body is parsed afresh.
test('parses each line only once', () => {
  const line = publicMessage({ body: 'hi' });
  expect(messageText(line)).toBe(messageText(line));
  expect(messageText({ ...line, body: 'edited' })).not.toEqual(messageText(line));
});
