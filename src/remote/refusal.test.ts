import { expect, test } from 'vitest';
import { en } from '../i18n/en';
import { isRetryable, refusalText } from './refusal';

const OWN = { byCode: { BAD_NAME: 'owner_bad_name' }, fallback: 'action_failed' } as const;

test.each([
  ['the message for this kind of request', { error: 'BAD_NAME', message: 'No' }, en.owner_bad_name],
  ['the translation named after its code', { code: 'room_full', message: 'No' }, en.err_room_full],
  ['the general message for its code', { error: { code: 'OTP_EXPIRED' } }, en.otp_expired],
  [
    'its more specific code',
    { code: 'FORBIDDEN', details: { code: 'CAMERA_DISABLED' } },
    en.camera_refused_in_room,
  ],
  [
    "the app's message for its code, even if the server has sent its own",
    { code: 'FORBIDDEN', message: 'Owner only' },
    en.room_permission_denied,
  ],
  ["the server's own message", { code: 'TABLE_FULL', message: 'Four play here' }, 'Four play here'],
  [
    "the server's own message, even if unknown codes contain known ones",
    { code: 'FORBIDDEN_HERE', error: 'BAD_NAME_17', message: 'Owner only' },
    'Owner only',
  ],
  ['a known code that is part of its code', { code: 'BAD_NAME_17' }, en.owner_bad_name],
  [
    "a known part of its code, if the server's message only repeats the code",
    { code: 'TABLE_FULL', message: 'TABLE_FULL' },
    en.refused_full,
  ],
  [
    'a known part of its code, if the server has sent no message',
    { code: 'USERNAME_TAKEN' },
    en.refused_taken,
  ],
  [
    'its code, if the server\'s message is only "null"',
    { code: 'forbidden', error: 'null', message: 'null' },
    en.room_permission_denied,
  ],
  ['the message for a temporary rejection', { error: 'TOO_MANY_ATTEMPTS' }, en.refused_too_fast],
  ['the fallback for unknown codes', { code: 'E_17', message: 'db_down' }, en.action_failed],
])('the user is shown %s after an error reply', (_, reply, text) => {
  expect(refusalText(reply, OWN)).toBe(text);
});

test('a server can send the key of a translation that no screen uses', async () => {
  const explanation = () => refusalText({ error: 'request_unavailable' }, OWN);
  await expect.poll(explanation).toBe('This request is no longer available');
});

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
