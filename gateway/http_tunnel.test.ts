/*
 * Tests the HTTP tunnel from end to end: `fetchThrough` plays the page, and small local servers
 * play the service and echo or record what reaches them. The assertions therefore cover both
 * directions, what the gateway sends on and what it returns. A server counts as part of the
 * service only if its address is in the gateway's settings.
 */
import { text } from 'node:stream/consumers';
import { setTimeout as pause } from 'node:timers/promises';
import { afterEach, expect, test } from 'vitest';
import { cleanUp, openGateway, startHttp, startUntrustedHttps } from './testing';

afterEach(cleanUp);

function fetchThrough(gateway: string, url: string, options?: RequestInit): Promise<Response> {
  return fetch(`${gateway}/tunnel/http?url=${encodeURIComponent(url)}`, options);
}

test('forwards requests and replies, but neither cookies nor forged client addresses', async () => {
  const api = await startHttp((request, response) => {
    const { cookie, origin, authorization, ...others } = request.headers;
    // Node keeps `_` in header names, so both spellings are joined here, and a forged address in
    // either would show up in the reply.
    const phone = [others['x-forwarded-for'], others.x_forwarded_for].join('');
    response.writeHead(418, { 'content-type': 'text/x-odd', 'set-cookie': 'a=b' });
    response.write(`${request.method} ${cookie} ${origin} ${authorization} ${phone} `);
    request.pipe(response);
  });
  const gateway = await openGateway({ serviceUrl: api });
  const reply = await fetchThrough(gateway, `${api}/names`, {
    method: 'PATCH',
    body: 'اسم',
    headers: {
      cookie: 'mine',
      origin: gateway,
      'x-send-authorization': 'Bearer t',
      'x-forwarded-for': '192.0.2.66',
      'x-send-x-forwarded-for': '192.0.2.66',
      // Some servers read `_` as `-`.
      'x-send-x_forwarded_for': '192.0.2.66',
    },
  });
  expect(reply.status).toBe(418);
  expect(reply.headers.get('x-tunnel')).toBe('reply');
  expect(reply.headers.get('content-type')).toBe('text/x-odd');
  expect(reply.headers.get('set-cookie')).toBeNull();
  // Cookie and origin lack the `x-send-` prefix and are dropped, while the authorization arrives
  // without its prefix. The address is the one that the gateway saw.
  expect(await reply.text()).toBe('PATCH undefined undefined Bearer t 127.0.0.1 اسم');
});

// Node doesn't frame the bodies of DELETE and OPTIONS by itself, unlike that of POST.
test.each(['DELETE', 'OPTIONS', 'POST'])(
  'prevents request smuggling: the body of a request is never read as a second request (%s)',
  async (method) => {
    const received: string[] = [];
    const api = await startHttp(async (request, response) => {
      received.push(`${request.method} ${request.url} ${await text(request)}`);
      response.end();
    });
    const body = 'GET /second HTTP/1.1\r\nhost: service\r\nx-forwarded-for: 192.0.2.66\r\n\r\n';
    const gateway = await openGateway({ serviceUrl: api });
    // The string is sent with a content length and the stream in chunks, which covers both ways to
    // mark the end of a body.
    for (const sent of [body, new Blob([body]).stream()]) {
      await fetchThrough(gateway, `${api}/first`, {
        method,
        body: sent,
        duplex: 'half',
      } as RequestInit);
    }
    // A second request would be handled on its own, possibly after the reply to the first.
    await pause(100);
    expect(received).toEqual(Array(2).fill(`${method} /first ${body}`));
  },
);

test('if a request gets no reply, the error says why, for example because of an invalid certificate', async () => {
  const broken = await startHttp((request) => request.socket.destroy());
  const untrusted = await startUntrustedHttps((_request, response) => response.end('secret'));
  const closed = 'http://127.0.0.1:1';
  const gateway = await openGateway({ serviceUrl: broken, webUrl: untrusted, panelUrl: closed });
  const outcome = async (url: string) => {
    // Much of this large body may still be on its way when the upstream request fails, so the
    // gateway has to read the rest for the page to get its error.
    const reply = await fetchThrough(gateway, url, { method: 'POST', body: 'x'.repeat(1_000_000) });
    return [reply.status, reply.headers.get('x-tunnel'), (await reply.json()).kind];
  };
  expect(await outcome(broken)).toEqual([502, 'failed', 'reset']);
  expect(await outcome(untrusted)).toEqual([502, 'failed', 'tls']);
  expect(await outcome(closed)).toEqual([502, 'failed', 'refused']);
  expect(await outcome('http://127.0.0.1:2')).toEqual([403, 'denied', 'denied']);
  expect(await outcome('nonsense')).toEqual([403, 'denied', 'denied']);
});

test('follows redirects only within the service, without passing credentials to another server', async () => {
  const otherSite = await startHttp((_request, response) => response.end('stranger'));
  const web = await startHttp((request, response) =>
    response.end(`web ${request.headers.authorization}`),
  );
  // `/in` leads to `webUrl`, which belongs to the service but is another origin, so the redirect
  // is followed without the authorization.
  const api = await startHttp((request, response) => {
    const location = request.url === '/in' ? web : otherSite;
    response.writeHead(302, { location }).end('moved');
  });
  const gateway = await openGateway({ serviceUrl: api, webUrl: web });
  const headers = { 'x-send-authorization': 'Bearer t' };
  expect(await (await fetchThrough(gateway, `${api}/in`, { headers })).text()).toBe(
    'web undefined',
  );
  // The tunnel doesn't pass on `location`, so `fetch` can't follow the redirect itself and returns
  // the 302.
  const out = await fetchThrough(gateway, `${api}/out`, { headers });
  expect([out.status, await out.text()]).toEqual([302, 'moved']);
});
