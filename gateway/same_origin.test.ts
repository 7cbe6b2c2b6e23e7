/*
 * Sends requests with forged headers to a gateway and checks which it accepts and which refusals
 * it logs. `statusFor` sends the headers and returns the status. The gateway listens on loopback,
 * so a case without a `host` has an IP address there, which passes the host check.
 */
import { request } from 'node:http';
import { afterEach, expect, test, vi } from 'vitest';
import { cleanUp, openGateway, openTunnel, startHttp } from './testing';

afterEach(cleanUp);

function statusFor(url: string, headers: Record<string, string>): Promise<number | undefined> {
  return new Promise((resolve, reject) => {
    // `resume` discards the body, which would otherwise hold up the connection.
    request(url, { headers }, (response) => resolve(response.resume().statusCode))
      .on('error', reject)
      .end();
  });
}

test('accepts requests from its own pages only', async () => {
  const api = await startHttp((_request, response) => response.end());
  const publicOrigins = ['https://chat.example'];
  const gateway = await openGateway({ serviceUrl: api, publicOrigins });
  const { host } = new URL(gateway);
  const cases: [headers: Record<string, string>, status: number][] = [
    [{}, 200],
    [{ origin: gateway }, 200],
    [{ host: 'localhost:9000', origin: 'http://localhost:9000' }, 200],
    [{ host: 'chat.example', origin: 'https://chat.example' }, 200],
    [{ host: 'chat.example:443', origin: 'https://chat.example' }, 200],
    [{ host, origin: 'https://chat.example' }, 200],
    [{ origin: 'https://evil.example' }, 403],
    [{ origin: 'http://localhost:3000' }, 403],
    [{ origin: 'null' }, 403],
    [{ 'sec-fetch-site': 'cross-site' }, 403],
    [{ host: 'evil.example' }, 403],
    [{ host: 'chat.example', 'cdn-loop': 'a-cdn; loops=1, kestro-chat' }, 403],
    [{ host: 'evil.example', origin: 'http://evil.example' }, 403],
  ];
  const url = `${gateway}/tunnel/http?url=${encodeURIComponent(api)}`;
  for (const [headers, status] of cases) {
    // The headers serve as the message, so that a failure names its case.
    expect(await statusFor(url, headers), JSON.stringify(headers)).toBe(status);
  }
  // WebSocket upgrades pass through the same check, so the handshake must fail.
  const tunnel = openTunnel(gateway, '/tunnel/udp?host=127.0.0.1', {
    origin: 'http://evil.example',
  });
  await expect(tunnel.closed).rejects.toThrow('403');
});

test('logs each refused address of the app once, but no other sites', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const publicOrigins = ['https://chat.example'];
  const gateway = await openGateway({ serviceUrl: 'https://api.example', publicOrigins });
  const sameOrigin = { 'sec-fetch-site': 'same-origin' };
  const cases: [headers: Record<string, string>, logged?: string][] = [
    [{ host: 'evil.example' }],
    [{ origin: 'https://evil.example', 'sec-fetch-site': 'cross-site' }],
    [{ ...sameOrigin, host: 'evil.example', 'cdn-loop': 'kestro-chat' }],
    [{ ...sameOrigin, origin: 'null' }],
    [{ ...sameOrigin, host: 'www.chat.example' }, 'https://www.chat.example'],
    [{ ...sameOrigin, host: 'www.chat.example', origin: 'https://www.chat.example' }],
    [{ ...sameOrigin, origin: 'https://chat.example:8443' }, 'https://chat.example:8443'],
    // A proxy has replaced the host.
    [{ ...sameOrigin, host: 'app:8080', origin: 'https://chat.example' }, 'https://app:8080'],
  ];
  for (const [headers, logged] of cases) {
    // Clears the recorded calls, but not the addresses that the gateway remembers.
    log.mockClear();
    expect(await statusFor(`${gateway}/tunnel/http`, headers)).toBe(403);
    const advice = "If this is the app's address, add it to PUBLIC_ORIGIN.";
    expect(log.mock.calls.flat(), JSON.stringify(headers)).toEqual(
      logged ? [`Refused requests from ${logged}. ${advice}`] : [],
    );
  }

  for (let i = 0; i < 50; i++) {
    await statusFor(`${gateway}/tunnel/http`, { ...sameOrigin, host: `${i}.example` });
  }
  // The gateway stops at 10 addresses. Three were logged above, so 7 of these 50 hosts follow.
  // With the call left from the last case, that makes 8.
  expect(log.mock.calls.length).toBeLessThan(10);
});
