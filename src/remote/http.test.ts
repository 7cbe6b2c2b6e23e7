/*
 * Tests the HTTP helpers against a fake network: how replies, failures and charsets become
 * results, and what is sent. Each test sets one canned result with `answer`, calls a helper, then
 * checks the resolved value or the requests that the fake device recorded. The helpers find the
 * device through the global platform, so it must be installed before they are called.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import { type HttpReply, NetworkFailure } from '../platform/network';
import { setPlatform } from '../platform/platform';
import { controlPanel } from './control_panel';
import { postForm } from './form_api';
import { requestNameToken } from './name_token';
import { plainHttp } from './plain_http';

let device: FakePlatform;

beforeEach(() => {
  // A new device for each test keeps recorded requests and stored sessions from leaking into the
  // next one.
  device = fakePlatform();
  setPlatform(device);
});

/**
 * The result stays in force for all further requests until the next call. An error is thrown
 * instead of returned, as if no reply had arrived.
 */
function answer(result: HttpReply | Error): void {
  device.network.onHttp = () => {
    if (result instanceof Error) {
      throw result;
    }
    return result;
  };
}

describe('request to a public endpoint', () => {
  // Status 204 counts as a failure here although it is a 2xx status, and a timeout has no wording
  // of its own, so its text contains the failure itself.
  test.each([
    ['GET failed: HTTP 404', reply('', 404)],
    ['GET failed: HTTP 204', reply('', 204)],
    ['GET failed: TLS Handshake error', new NetworkFailure('tls', 'bad certificate')],
    ['GET failed: Network unreachable', new NetworkFailure('dns', 'no such host')],
    ['GET failed: NetworkFailure: too slow', new NetworkFailure('timeout', 'too slow')],
  ])('rejects with a readable reason: "%s"', async (text, result) => {
    answer(result);
    // `catch(String)` turns a rejection into its text. If the request resolved, the body would be
    // compared instead and the test would fail.
    const failure = await plainHttp.get('https://api.test/x').catch(String);
    expect(failure).toBe(text);
  });

  // The byte 0xE9 alone is not valid UTF-8, so the second case passes only if HTML without a
  // charset is read as a Western single-byte encoding. The third shows that a quoted, uppercase
  // charset overrides that.
  test.each([
    ['application/json', [0xd8, 0xb3], 'س'],
    ['text/html', [0xe9], 'é'],
    ['text/html; charset="UTF-8"', [0xc3, 0xa9], 'é'],
  ])(
    'decodes the body with the charset for the content type %s',
    async (contentType, bytes, text) => {
      answer({ status: 200, contentType, body: Uint8Array.from(bytes) });
      expect(await plainHttp.get('https://api.test/x')).toBe(text);
    },
  );
});

describe('control panel request', () => {
  // An array is wrapped in `data`, and an unreadable body gives null if the status is 200. With an
  // error status, `ok` becomes false even if the body claims true, and a body that isn't JSON is
  // kept in `raw`.
  test.each([
    [reply({ ok: true, id: 5 }), { ok: true, id: 5 }],
    [reply([1]), { ok: true, data: [1] }],
    [reply(''), null],
    [reply('<html>'), null],
    [reply({ ok: true, error: 'E' }, 401), { ok: false, error: 'E', statusCode: 401 }],
    [reply('<html>', 502), { ok: false, statusCode: 502, raw: '<html>' }],
  ])('resolves with any reply, even an error (case %#)', async (received, result) => {
    answer(received);
    expect(await controlPanel.getJson('names')).toEqual(result);
  });

  // Scheme, host and port must all match. In the last case the text before the @ is a user name,
  // so the host is a different one although the address begins like the API server's.
  test.each([
    ['names', 'https://api.test/v1/cp/names', true],
    ['/names', 'https://api.test/v1/cp/names', true],
    ['https://api.test/other', 'https://api.test/other', true],
    ['https://api.test:444/x', 'https://api.test:444/x', false],
    ['http://api.test/x', 'http://api.test/x', false],
    ['https://api.test@evil.test/x', 'https://api.test@evil.test/x', false],
  ])("sends the account's token only to the API server: %s", async (path, url, hasToken) => {
    answer(reply({}));
    // The spaces around the token check that it is trimmed before it goes into the header.
    await device.storage.encryptedArea('auth_box').write('session', { token: ' T ' });
    await controlPanel.postJson(path, {});
    const [request] = device.network.requests;
    expect(request!.url).toBe(url);
    expect(request!.headers.Authorization).toBe(hasToken ? 'Bearer T' : undefined);
  });

  test('removes bidirectional control characters from names, so that nobody can imitate another name', async () => {
    const message = { by_name: '\u202enimda', S06: '\u202enimda', text: '\u202eHi' };
    answer(reply(message));
    const plain = { by_name: 'nimda', S06: 'nimda', text: '\u202eHi' };
    // Both helpers get the same reply, since each has to apply the name filter. `text` is not a
    // name field, so it keeps its control character.
    expect([await controlPanel.getJson('/x'), await postForm('x.php', {})]).toEqual([plain, plain]);
  });

  test('preserves ids that are too large for a JavaScript number', async () => {
    // Above 2^53 a JavaScript number can't hold every integer. Near this id the steps are 256
    // wide, so plain parsing would change the last digits.
    const json = '{"id":1760000000000000123}';
    answer(reply(json));
    // The argument is evaluated first, so the GET is request 0 and the POST is request 1.
    await controlPanel.postJson('/x', await controlPanel.getJson('/x'));
    expect(device.network.requests[1]!.body).toBe(json);
  });

  // Null means no body at all, whereas an empty object is sent as `{}` with its content type.
  test('has neither a body nor a content type if there is nothing to send', async () => {
    answer(reply({}));
    await controlPanel.deleteJson('/names/5', null);
    await controlPanel.postJson('/names', {});
    const [silent, empty] = device.network.requests;
    expect([silent!.body, silent!.headers['Content-Type']]).toEqual([undefined, undefined]);
    expect([empty!.body, empty!.headers['Content-Type']]).toEqual(['{}', 'application/json']);
  });

  test('requesting a name token succeeds only if the reply is ok and contains a token', async () => {
    // The text 'true' is not enough: `ok` must be the boolean. A token of only spaces is refused,
    // too.
    answer(reply({ ok: 'true', token: 'T' }));
    expect(await requestNameToken(5)).toMatchObject({ status: 'refused' });
    answer(reply({ ok: true, token: ' ' }));
    expect(await requestNameToken(5)).toMatchObject({ status: 'refused' });
    answer(reply({ ok: true, token: 'T' }));
    expect(await requestNameToken(5)).toMatchObject({ reply: { token: 'T' } });
    // Exactly three requests also means that a refusal is not retried.
    expect(device.network.requests.map(({ url }) => url)).toEqual(
      Array(3).fill('https://api.test/v1/cp/names/5/token'),
    );
  });
});
