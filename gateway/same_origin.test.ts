import { request } from 'node:http';
import { afterEach, expect, test } from 'vitest';
import { cleanUp, openGateway, openTunnel, startHttp } from './testing';

afterEach(cleanUp);

function statusFor(url: string, headers: Record<string, string>): Promise<number | undefined> {
  return new Promise((resolve, reject) => {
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
    expect(await statusFor(url, headers), JSON.stringify(headers)).toBe(status);
  }
  const tunnel = openTunnel(gateway, '/tunnel/udp?host=127.0.0.1', {
    origin: 'http://evil.example',
  });
  await expect(tunnel.closed).rejects.toThrow('403');
});
