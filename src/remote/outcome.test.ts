/*
 * Checks how replies become outcomes: done if a reply proves success, refused if it proves a
 * rejection, unanswered if neither is certain. The HTTP cases install a fake platform, set its
 * onHttp handler and send requests through the control panel and form clients, so the reading of
 * replies is tested together with outcomeOf. Other cases give outcomeOf a ready-made object, or
 * give resolveUnanswered a finished outcome to see whether the server's current state changes it.
 */
import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import { setPlatform } from '../platform/platform';
import { controlPanel } from './control_panel';
import { postForm } from './form_api';
import { failureFromReply, isOk, type Outcome, outcomeOf, resolveUnanswered } from './outcome';
import { uploadProfilePicture } from './photo_upload';

const DONE: Outcome = { status: 'done', reply: {} };
const UNANSWERED: Outcome = { status: 'unanswered' };
/**
 * This code matches the pattern that resolveUnanswered treats as possibly done, and FULL doesn't,
 * so a refusal with FULL is returned before the list of names is even read.
 */
const EXISTS = failureFromReply({ code: 'NAME_ALREADY_EXISTS' });
const FULL = failureFromReply({ code: 'FULL' });

// Status 500 outweighs ok: true, but not a usable error code: FULL is still a refusal with status
// 500. If code only repeats the number 500, the text in error is used instead, and a plain message
// next to it proves nothing.
test.each([
  [reply({ ok: true }), { status: 'done' }],
  [reply({ status: 'Success' }), { status: 'done' }],
  [reply({ ok: 1, status: 'active' }), { status: 'done' }],
  [reply({ ok: false, error: 'FULL' }), { status: 'refused', code: 'FULL' }],
  [reply({ error: 'FULL' }, 409), { status: 'refused' }],
  [reply({ ok: false }), { status: 'refused', code: '' }],
  [reply({ ok: true }, 500), UNANSWERED],
  [reply({ ok: false, error: 'OTP_MAIL_UNAVAILABLE' }, 503), { status: 'refused' }],
  [reply({ error: { code: 'FULL' } }, 500), { status: 'refused', code: 'FULL' }],
  [reply({ code: 500, error: 'FULL' }, 500), { status: 'refused', code: 'FULL' }],
  [reply({ code: 500, message: 'Something broke' }, 500), UNANSWERED],
  [reply({ ok: false, error: 'GATEWAY_TIMEOUT' }, 504), UNANSWERED],
  [reply({ ok: false, error: 'REQUEST_TIMEOUT' }, 408), UNANSWERED],
  [reply('<html>Sign in to the hotel</html>'), UNANSWERED],
  [reply(''), UNANSWERED],
  [reply({}), UNANSWERED],
])(
  'a request counts as done or refused only if the reply proves it (case %#)',
  async (answer, outcome) => {
    const device = fakePlatform();
    setPlatform(device);
    device.network.onHttp = () => answer;
    expect(await outcomeOf(controlPanel.postJson('/names', {}))).toMatchObject(outcome);
    expect(await outcomeOf(postForm('profile_api.php', {}))).toMatchObject(outcome);
  },
);

// For this form, 413 and 404 are refusals even without a JSON body, while a redirect or a 502 page
// leaves the outcome open. A JSON error code decides even with status 503.
test.each([
  ['<html>Request Entity Too Large</html>', 413, 'refused'],
  ['', 404, 'refused'],
  ['<html>Moved</html>', 302, 'unanswered'],
  ['<html>Bad Gateway</html>', 502, 'unanswered'],
  [{ status: 'error', code: 'FILE_TOO_LARGE' }, 503, 'refused'],
])(
  'replies to a profile form mean the same with and without a picture: %j with status %s means %s',
  async (body, code, status) => {
    const device = fakePlatform();
    setPlatform(device);
    device.network.onHttp = () => reply(body, code);
    expect(await outcomeOf(postForm('profile_api.php', {}))).toMatchObject({ status });
    expect(await outcomeOf(uploadProfilePicture({}, new Blob(['x'])))).toMatchObject({ status });
  },
);

test('if a reply is not from the control panel, the outcome of the request is unknown', async () => {
  const device = fakePlatform();
  setPlatform(device);
  device.network.onHttp = () => reply('<html>Forbidden</html>', 403);
  expect(await outcomeOf(controlPanel.postJson('/names', {}))).toEqual(UNANSWERED);
});

test.each([
  ['INTERNAL_ERROR', 'unanswered'],
  ['INSUFFICIENT_COINS', 'refused'],
  ['BAD_NAME', 'refused'],
])(
  'an order counts as refused only if the app knows the error code: %s means %s',
  async (error, status) => {
    const answer = Promise.resolve({ ok: false, error });
    // BAD_NAME is known only through this map. Without the entry, isPaid would turn the reply into
    // "unanswered", as it does for INTERNAL_ERROR.
    const reading = { isPaid: true, byCode: { BAD_NAME: 'err_name_invalid' } } as const;
    expect(await outcomeOf(answer, reading)).toMatchObject({ status });
  },
);

test('if success must be reported as the boolean true, the string "true" counts as a rejection', async () => {
  const answer = Promise.resolve({ ok: 'true' });
  expect(await outcomeOf(answer)).toMatchObject({ status: 'done' });
  // The usual check compares lower-case text, so "true" passes. isOk compares with the boolean,
  // and since the reply still has a status text, it becomes a refusal rather than "unanswered".
  expect(await outcomeOf(answer, { isDone: isOk })).toMatchObject({ status: 'refused' });
});

// Null means that the list couldn't be loaded, so the outcome stays as it was. An empty list was
// loaded but lacks the name, which doesn't turn an unanswered request into a refusal either.
test.each<[Outcome, readonly string[] | null, Outcome]>([
  [UNANSWERED, ['Moon'], DONE],
  [UNANSWERED, [], UNANSWERED],
  [UNANSWERED, null, UNANSWERED],
  [DONE, [], DONE],
  // An earlier attempt was carried out.
  [EXISTS, ['Moon'], DONE],
  [EXISTS, [], EXISTS],
  [FULL, ['Moon'], FULL],
])(
  'if a reply may have been lost, the list of names shows what happened: %j with the names %j becomes %j',
  async (outcome, names, settled) => {
    const read = async () => names;
    expect(
      await resolveUnanswered(outcome, read, (loadedNames) => loadedNames.includes('Moon')),
    ).toEqual(settled);
  },
);
