import { expect, test } from 'vitest';
import { sleep } from '../clock';
import { fakePlatform } from './fake_platform';

test('an hour of timers runs in order, with what each one awaits done before the next', async () => {
  const { clock } = fakePlatform();
  const start = clock.now();
  const seen: string[] = [];
  const record = (what: string) => seen.push(`${what} ${clock.now() - start}`);
  const beat = clock.every(1_500_000, async () => {
    await Promise.resolve();
    record('beat');
  });
  clock.after(3_600_000, () => {
    beat.cancel();
    record('end');
  });
  const sleeper = (async () => {
    await sleep(clock, 1_000);
    await sleep(clock, 1_000);
    record('slept');
  })();
  await clock.advance(10_000_000);
  await sleeper;
  expect(seen).toEqual(['slept 2000', 'beat 1500000', 'beat 3000000', 'end 3600000']);
  expect(clock.pending).toBe(0);
});

test('the test plays a TCP server that greets, answers and hangs up', async () => {
  const { clock, network } = fakePlatform();
  network.onConnect = (server) => {
    server.send(Uint8Array.of(1));
    server.onData = (bytes) => {
      server.send(bytes);
      server.end();
    };
  };
  const seen: unknown[] = [];
  const socket = await network.connectTcp('a.test', 1, 100, {
    onData: (bytes) => {
      seen.push([...bytes]);
      if (bytes[0] === 1) {
        socket.write(Uint8Array.of(2));
      }
    },
    onEnd: () => seen.push('end'),
    onError: () => seen.push('error'),
  });
  await clock.advance(0);
  expect(seen).toEqual([[1], [2], 'end']);
});

test('a server that never answers times out', async () => {
  const { clock, network } = fakePlatform();
  network.onHttp = () => new Promise(() => {});
  const request = network.http({ method: 'GET', url: 'x', headers: {}, timeoutMs: 500 });
  const outcome = expect(request).rejects.toMatchObject({ kind: 'timeout' });
  await clock.advance(500);
  await outcome;
});
