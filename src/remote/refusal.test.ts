/*
 * Checks two decisions about error replies: which text refusalText shows to the user, and whether
 * isRetryable lets the same request be sent again. The first table covers the sources of that
 * text, from known codes and the server's own message down to parts of unknown codes and the
 * fallback. The last two tables contrast codes that look alike but differ in whether a retry can
 * help.
 */
import { expect, test } from 'vitest';
import { en } from '../i18n/en';
import { isRetryable, refusalText } from './refusal';

/**
 * BAD_NAME also contains BAD_, a general hint for invalid input. The case BAD_NAME_17 thus shows
 * that the messages for the kind of request are searched before the hints.
 */
const OWN = { byCode: { BAD_NAME: 'owner_bad_name' }, fallback: 'action_failed' } as const;

// Expected texts are read from the translations by key, so rewording one doesn't break its case.
test.each([
  [
    'the message that this kind of request has for the error code',
    { error: 'BAD_NAME', message: 'No' },
    en.owner_bad_name,
  ],
  [
    'the translation named after the error code',
    { code: 'room_full', message: 'No' },
    en.err_room_full,
  ],
  ['the general message for the error code', { error: { code: 'OTP_EXPIRED' } }, en.otp_expired],
  [
    'the message for the more specific of two error codes',
    { code: 'FORBIDDEN', details: { code: 'CAMERA_DISABLED' } },
    en.camera_refused_in_room,
  ],
  [
    "the app's message for the error code, even if the server has sent its own",
    { code: 'FORBIDDEN', message: 'Owner only' },
    en.room_permission_denied,
  ],
  [
    "the server's message for an error code that the app does not know",
    { code: 'TABLE_FULL', message: 'Four play here' },
    'Four play here',
  ],
  [
    "the server's message, even if an unknown error code contains a known one",
    { code: 'FORBIDDEN_HERE', error: 'BAD_NAME_17', message: 'Owner only' },
    'Owner only',
  ],
  [
    'the message for a known error code that is part of an unknown one',
    { code: 'BAD_NAME_17' },
    en.owner_bad_name,
  ],
  [
    "the message for a known part of the error code, if the server's message only repeats the code",
    { code: 'TABLE_FULL', message: 'TABLE_FULL' },
    en.refused_full,
  ],
  [
    'the message for a known part of the error code, if the server has sent no message',
    { code: 'USERNAME_TAKEN' },
    en.refused_taken,
  ],
  [
    'the message for the error code, if the server\'s message is only "null"',
    { code: 'forbidden', error: 'null', message: 'null' },
    en.room_permission_denied,
  ],
  ['the message for too many attempts', { error: 'TOO_MANY_ATTEMPTS' }, en.refused_too_fast],
  [
    'a general message for an unknown error code',
    { code: 'E_17', message: 'db_down' },
    en.action_failed,
  ],
])('after an error reply, the user sees %s', (_, reply, text) => {
  expect(refusalText(reply, OWN)).toBe(text);
});

// Guards against quadratic time, in which this text would block the page for 20 s.
test('a long error message is shown without delay', () => {
  // The space keeps this text from matching CODE_PATTERN, so it counts as a readable message, but
  // only after the pattern has run through 100,000 underscores.
  const message = `${'_'.repeat(100_000)} here`;
  const start = performance.now();
  expect(refusalText({ message }, OWN)).toBe(message);
  expect(performance.now() - start).toBeLessThan(5000);
});

test('an error code can select a translation that is used nowhere else in the app', async () => {
  // A function, so that each poll looks the text up anew and a translation that becomes available
  // after the first call still passes.
  const explanation = () => refusalText({ error: 'request_unavailable' }, OWN);
  await expect.poll(explanation).toBe('This request is no longer available');
});

// ROOM_NOT_FOUND passes as a transient code, E_17 as an unknown one. ECONNREFUSED and ENOTEMPTY
// contain REFUSED and EMPTY, but inside a longer word, which FINAL_CODE doesn't match.
test.each([
  'ROOM_NOT_FOUND',
  'USER_NOT_FOUND',
  'NOT_AUTHENTICATED',
  'SESSION_EXPIRED',
  'INVALID_STATE',
  'ROOM_DISABLED',
  'NOT_IN_ROOM',
  'SERVER_BUSY',
  'TOO_MANY_REQUESTS',
  'E_17',
  'ECONNREFUSED',
  'ENOTEMPTY',
  '',
])('a request can be retried after the code %j', (code) => {
  expect(isRetryable(code)).toBe(true);
});

// FORBIDDEN is final because the app has a message for it, PRIVATE_REFUSED because REFUSED stands
// there as a whole word. The code band_ip is first turned into BAND_IP, where the underscore ends
// the word BAND.
test.each([
  'NAME_PASSWORD_REQUIRED',
  'ROOM_FULL',
  'FORBIDDEN',
  'BANNED',
  'band_ip',
  'FINAL_BAN',
  'DEVICE_BANNED',
  'IP_BLOCKED',
  'ROOM_KICKED',
  'ROOM_ENTRY_REJECTED',
  'SESSION_REPLACED',
  'PRIVATE_REFUSED',
  'MESSAGE_EMPTY',
])('a request is not retried after the code %s', (code) => {
  expect(isRetryable(code)).toBe(false);
});
