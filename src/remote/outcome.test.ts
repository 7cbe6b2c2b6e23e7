import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import { usePlatform } from '../platform/platform';
import { controlPanel } from './control_panel';
import { postForm } from './form_api';
import { isOk, type Outcome, outcomeOf, refusedBy, settle } from './outcome';

const DONE: Outcome = { status: 'done', reply: {} };
const UNANSWERED: Outcome = { status: 'unanswered' };
const EXISTS = refusedBy({ code: 'NAME_ALREADY_EXISTS' });
const FULL = refusedBy({ code: 'FULL' });

test.each([
  [reply({ ok: true }), { status: 'done' }],
  [reply({ status: 'Success' }), { status: 'done' }],
  [reply({ ok: false, error: 'FULL' }), { status: 'refused', code: 'FULL' }],
  [reply({ error: 'FULL' }, 409), { status: 'refused' }],
  [reply({ ok: false }), { status: 'refused', code: '' }],
  [reply({ ok: true }, 500), UNANSWERED],
  [reply({ ok: false, error: 'OTP_MAIL_UNAVAILABLE' }, 503), { status: 'refused' }],
  [reply({ error: { code: 'FULL' } }, 500), { status: 'refused', code: 'FULL' }],
  [reply({ code: 500, error: 'FULL' }, 500), { status: 'refused', code: 'FULL' }],
  [reply({ code: 500, message: 'Something broke' }, 500), UNANSWERED],
  [reply({ ok: false, error: 'GATEWAY_TIMEOUT' }, 504), UNANSWERED],
  [reply('<html>Sign in to the hotel</html>'), UNANSWERED],
  [reply('<html>Forbidden</html>', 403), UNANSWERED],
  [reply('', 404), UNANSWERED],
  [reply(''), UNANSWERED],
  [reply({}), UNANSWERED],
])('only the server’s own word decides what has become of a change %#', async (answer, outcome) => {
  const device = fakePlatform();
  usePlatform(device);
  device.network.onHttp = () => answer;
  expect(await outcomeOf(controlPanel.postJson('/names', {}))).toMatchObject(outcome);
  expect(await outcomeOf(postForm('profile_api.php', {}))).toMatchObject(outcome);
});

test.each([
  ['INTERNAL_ERROR', 'unanswered'],
  ['INSUFFICIENT_COINS', 'refused'],
  ['BAD_NAME', 'refused'],
])('an order that a server in trouble answers with %s is %s', async (error, status) => {
  const answer = Promise.resolve({ ok: false, error, statusCode: 500 });
  const reading = { isPaid: true, words: { BAD_NAME: 'err_name_invalid' } } as const;
  expect(await outcomeOf(answer, reading)).toMatchObject({ status });
});

test('where only true means yes, its text means no', async () => {
  const answer = Promise.resolve({ ok: 'true' });
  expect(await outcomeOf(answer)).toMatchObject({ status: 'done' });
  expect(await outcomeOf(answer, { isDone: isOk })).toMatchObject({ status: 'refused' });
});

test.each<[Outcome, readonly string[] | null, Outcome]>([
  [UNANSWERED, ['Moon'], DONE],
  [UNANSWERED, [], UNANSWERED],
  [UNANSWERED, null, UNANSWERED],
  [DONE, [], DONE],
  // An earlier try was carried out.
  [EXISTS, ['Moon'], DONE],
  [EXISTS, [], EXISTS],
  [FULL, ['Moon'], FULL],
])('after %j the names %j settle it: %j', async (outcome, names, settled) => {
  const read = async () => names;
  expect(await settle(outcome, read, (told) => told.includes('Moon'))).toEqual(settled);
});
