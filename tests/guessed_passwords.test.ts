/*
 * Runs the service as a separate process and guesses wrong passwords at it until it answers
 * TOO_MANY_TRIES. Each test wraps one way of presenting a password in a function from digits to an
 * error code, and countGuesses drives that function. The tests share one service and the same
 * guessing address, so blocks from one step are still in force in the next, and some later steps
 * rely on that.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { TestClient } from '../service/test_client';
import { askPanel } from '../service/test_panel';
import { type SeparateService, startSeparateService } from '../service/test_process';

const ADDRESS = '198.51.100.7';
const OTHER_ADDRESS = '203.0.113.9';
let service: SeparateService;

beforeAll(async () => {
  service = await startSeparateService();
}, 60_000);
afterAll(() => service.close());

/** Guesses digits until the service blocks further attempts. Returns how many guesses were checked. */
async function countGuesses(refusalOf: (digits: string) => Promise<string>): Promise<number> {
  // The guesses are six-digit strings from "100000" up. If the sixth attempt is the first to be
  // blocked, guesses is 5 at that point, which is the number of attempts answered otherwise.
  for (let guesses = 0; guesses < 100; guesses += 1) {
    if ((await refusalOf(String(100_000 + guesses))) === 'TOO_MANY_TRIES') return guesses;
  }
  // Infinity makes every toBeLessThan check fail if 100 attempts pass without a block.
  return Number.POSITIVE_INFINITY;
}

const enter = (
  nickname: string,
  room: string,
  passwords: object,
  address: string,
  device?: string,
) => TestClient.enter(service, nickname, room, passwords, device, address);

/**
 * Turns the outcome of entering into a string that countGuesses can compare: '' for success, else
 * the error message. A client that got in is disconnected first, so it doesn't linger in the room.
 */
const joinRefusal = (entering: Promise<TestClient>) =>
  entering.then(
    async (client) => {
      await client.disconnect();
      return '';
    },
    ({ message }: Error) => message,
  );

test('the password of a name cannot be guessed, even from many devices', async () => {
  // The random device name makes each attempt look like a new device, so only a limit that ignores
  // the device can stop the guessing.
  const join = (namePassword: string, address: string) =>
    enter('Karim', '2001', { namePassword }, address, `device ${Math.random()}`);
  expect(await countGuesses((digits) => joinRefusal(join(digits, ADDRESS)))).toBeLessThan(10);
  // This password is the right one, as the last step shows, so the refusal comes from the block
  // and not from a mismatch.
  expect(await joinRefusal(join('admin', ADDRESS))).toBe('TOO_MANY_TRIES');
  // Profile requests over HTTP accept the same password, so they are blocked, too.
  const body = new URLSearchParams({ action: 'moment_add', id: '103', pass: 'admin', text: 'Hi' });
  // Gives the HTTP request the same client address as the blocked attempts.
  const headers = { 'x-forwarded-for': ADDRESS };
  const edit = await fetch(`${service.url}/users/profile_api.php`, {
    method: 'POST',
    headers,
    body,
  });
  expect((await edit.json()).code).toBe('TOO_MANY_TRIES');
  // The owner can still enter from another address.
  expect(await joinRefusal(join('admin', OTHER_ADDRESS))).toBe('');
});

test('the passwords of a room cannot be guessed, even by a user who knows one of them', async () => {
  const join = (roomPassword: string) => enter('Visitor', '2002', { roomPassword }, ADDRESS);
  expect(await countGuesses((digits) => joinRefusal(join(digits)))).toBeLessThan(10);
  // Enters from the other address, because the guesses above have used up the attempts of the
  // first one.
  const member = await enter('Member', '2002', { roomPassword: 'jasmine' }, OTHER_ADDRESS);
  const change = async (oldPassword: string) => {
    const request = { kind: 'admin', oldPassword, newPassword: 'mine now' };
    // Here the refusal is a code in the reply to a request, while a refused entry rejects the
    // promise.
    return (await member.request('ROOM_PASSWORD_CHANGE', request)).data.code;
  };
  expect(await countGuesses(change)).toBeLessThan(10);
  await member.disconnect();
});

test('the password of an account cannot be guessed', async () => {
  const email = 'sultan@example.com';
  const signIn = async (password: string) =>
    (await askPanel(service, 'POST', '/auth/email/login', { email, password })).error;
  expect(await countGuesses(signIn)).toBeLessThan(10);
});
