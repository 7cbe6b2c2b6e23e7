import { expect, test } from 'vitest';
import { canPass, refusalWords } from './refusal';

const OWN = { words: { BAD_NAME: 'owner_bad_name' }, otherwise: 'action_failed' } as const;

test.each([
  ['the words of the family', { error: 'BAD_NAME', message: 'No' }, 'The name is not valid.'],
  ['the text named after the code', { code: 'room_full', message: 'No' }, 'The room is full'],
  ['the words for everybody', { error: { code: 'OTP_EXPIRED' } }, /^The code has expired/],
  [
    'the more exact code',
    { code: 'FORBIDDEN', details: { code: 'CAMERA_DISABLED' } },
    /^The camera is disabled/,
  ],
  [
    'the words for its code, whatever else it says',
    { code: 'FORBIDDEN', message: 'Owner only' },
    /^You do not have enough permissions/,
  ],
  ['the sentence', { code: 'TABLE_FULL', message: 'Four play here' }, 'Four play here'],
  [
    'the sentence, though known codes stand inside its own',
    { code: 'FORBIDDEN_HERE', error: 'BAD_NAME_17', message: 'Owner only' },
    'Owner only',
  ],
  ['a known code inside its own', { code: 'BAD_NAME_17' }, 'The name is not valid.'],
  ['a hint', { code: 'TABLE_FULL', message: 'TABLE_FULL' }, /^It is full/],
  ['a hint that says no more than the code does', { code: 'USERNAME_TAKEN' }, /^This is taken/],
  ['the code alone', { code: 'forbidden', error: 'null', message: 'null' }, /^You do not have/],
  ['what is said of the moment', { error: 'TOO_MANY_ATTEMPTS' }, /^Please wait/],
  ['what is said of all else', { code: 'E_17', message: 'db_down' }, 'Action failed'],
])('a refusal is told by %s', (_, reply, words) => {
  expect(refusalWords(reply, OWN)).toMatch(words);
});

test('a server may name one of the texts that no screen uses', async () => {
  const told = () => refusalWords({ error: 'request_unavailable' }, OWN);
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
  expect(canPass(code)).toBe(true);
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
  expect(canPass(code)).toBe(false);
});
