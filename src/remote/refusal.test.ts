import { expect, test } from 'vitest';
import { en } from '../i18n/en';
import { isRetryable, refusalText } from './refusal';

const OWN = { byCode: { BAD_NAME: 'owner_bad_name' }, fallback: 'action_failed' } as const;

test.each([
  ['the words of the family', { error: 'BAD_NAME', message: 'No' }, en.owner_bad_name],
  ['the text named after the code', { code: 'room_full', message: 'No' }, en.err_room_full],
  ['the words for everybody', { error: { code: 'OTP_EXPIRED' } }, en.otp_expired],
  [
    'the more exact code',
    { code: 'FORBIDDEN', details: { code: 'CAMERA_DISABLED' } },
    en.camera_refused_in_room,
  ],
  [
    'the words for its code, whatever else it says',
    { code: 'FORBIDDEN', message: 'Owner only' },
    en.room_permission_denied,
  ],
  ['the sentence', { code: 'TABLE_FULL', message: 'Four play here' }, 'Four play here'],
  [
    'the sentence, though known codes stand inside its own',
    { code: 'FORBIDDEN_HERE', error: 'BAD_NAME_17', message: 'Owner only' },
    'Owner only',
  ],
  ['a known code inside its own', { code: 'BAD_NAME_17' }, en.owner_bad_name],
  ['a hint', { code: 'TABLE_FULL', message: 'TABLE_FULL' }, en.refused_full],
  ['a hint that says no more than the code does', { code: 'USERNAME_TAKEN' }, en.refused_taken],
  [
    'the code alone',
    { code: 'forbidden', error: 'null', message: 'null' },
    en.room_permission_denied,
  ],
  ['what is said of the moment', { error: 'TOO_MANY_ATTEMPTS' }, en.refused_too_fast],
  ['what is said of all else', { code: 'E_17', message: 'db_down' }, en.action_failed],
])('a refusal is told by %s', (_, reply, words) => {
  expect(refusalText(reply, OWN)).toBe(words);
});

test('a server may name one of the texts that no screen uses', async () => {
  const told = () => refusalText({ error: 'request_unavailable' }, OWN);
  await expect.poll(told).toBe('This request is no longer available');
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
])('a server may think better of %j', (code) => {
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
])('%s stands', (code) => {
  expect(isRetryable(code)).toBe(false);
});
