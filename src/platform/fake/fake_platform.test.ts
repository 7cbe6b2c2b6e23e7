/*
 * Checks the fakes' own timing: how the clock runs timers, how a fake TCP connection orders its
 * events, and how a request times out. Each test builds a fresh platform and moves fake time
 * itself, so hours pass without real waiting.
 */
import { expect, test } from 'vitest';
import { sleep } from '../clock';
import { fakePlatform } from './fake_platform';

test('runs timers in order, and lets promises settle between them', async () => {
  const { clock } = fakePlatform();
  const start = clock.now();
  const events: string[] = [];
  const record = (event: string) => events.push(`${event} ${clock.now() - start}`);
  const interval = clock.every(1_500_000, async () => {
    await Promise.resolve();
    record('beat');
  });
  clock.after(3_600_000, () => {
    interval.cancel();
    record('end');
  });
  const sleeping = (async () => {
    await sleep(clock, 1_000);
    await sleep(clock, 1_000);
    record('slept');
  })();
  await clock.advance(10_000_000);
  await sleeping;
  // The interval would beat next at 4,500,000, but the timer at 3,600,000 cancels it, although the
  // clock moves on to 10,000,000.
  expect(events).toEqual(['slept 2000', 'beat 1500000', 'beat 3000000', 'end 3600000']);
  expect(clock.pending).toBe(0);
});

test('a test can act as a TCP server that greets, replies and closes the connection', async () => {
  const { clock, network } = fakePlatform();
  network.onConnect = (server) => {
    server.send(Uint8Array.of(1));
    server.onData = (bytes) => {
      server.send(bytes);
      server.end();
    };
  };
  const events: unknown[] = [];
  // The greeting is queued until pending promises settle, so `socket` is assigned before `onData`
  // uses it.
  const socket = await network.connectTcp('a.test', 1, 100, {
    onData: (bytes) => {
      events.push([...bytes]);
      if (bytes[0] === 1) {
        socket.write(Uint8Array.of(2));
      }
    },
    onEnd: () => events.push('end'),
    onError: () => events.push('error'),
  });
  await clock.advance(0);
  expect(events).toEqual([[1], [2], 'end']);
});

test('a request to a server that never replies times out', async () => {
  const { clock, network } = fakePlatform();
  network.onHttp = () => new Promise(() => {});
  const request = network.http({ method: 'GET', url: 'x', headers: {}, timeoutMs: 500 });
  // Attached before the clock moves, so that the rejection already has a handler when it happens.
  const outcome = expect(request).rejects.toMatchObject({ kind: 'timeout' });
  await clock.advance(500);
  await outcome;
});
