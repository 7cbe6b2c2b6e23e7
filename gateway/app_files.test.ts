import { once } from 'node:events';
import { get, type IncomingMessage } from 'node:http';
import { afterEach, expect, test } from 'vitest';
import { cleanUp, openGateway } from './testing';

afterEach(cleanUp);

/** Requests the path exactly as given, unlike `fetch`, which would remove the part after "#". */
async function statusOf(gateway: string, path: string): Promise<number | undefined> {
  const [reply]: IncomingMessage[] = await once(get(gateway, { path }), 'response');
  reply?.resume();
  return reply?.statusCode;
}

test.each([
  ['/room', 200],
  ['/room/7/', 200],
  ['/v1.5/room', 200],
  ['/room?file=a.png', 200],
  ['/room.png', 404],
  ['/v1/.png?room', 404],
  ['/room.', 404],
])(
  'only paths without a file name lead to the page: %s has the status %i',
  async (path, status) => {
    const gateway = await openGateway({ serviceUrl: 'http://127.0.0.1:1' });
    expect(await statusOf(gateway, path)).toBe(status);
  },
);

// Guards against quadratic time, in which these requests would block the gateway for 15 s.
test('long paths full of dots do not block the gateway', async () => {
  const gateway = await openGateway({ serviceUrl: 'http://127.0.0.1:1' });
  // "%ff" can't be decoded, so the path isn't looked up as a file first.
  const path = `/x#%ff${'.'.repeat(15_900)}/y`;
  const start = performance.now();
  for (let count = 0; count < 200; count++) {
    expect(await statusOf(gateway, path)).toBe(200);
  }
  expect(performance.now() - start).toBeLessThan(5000);
});
