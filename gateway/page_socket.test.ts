import { createServer } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { endAll, listen, openGateway, openTunnel, startServiceWith } from './testing';

const MINUTE = 60_000;
const STEP = 5_000;

beforeEach(() => void vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] }));

afterEach(async () => {
  vi.useRealTimers();
  await endAll();
});

test('only a line that is quiet is asked whether somebody is there, and ended once nobody is', async () => {
  const echo = createServer((socket) => socket.pipe(socket).on('error', () => {}));
  const port = await listen(echo);
  const gateway = await openGateway({ serviceUrl: await startServiceWith(port) });
  const { socket, received } = openTunnel(gateway, `/tunnel/tcp?host=127.0.0.1&port=${port}`, {
    autoPong: false,
  });
  await vi.waitFor(() => expect(received).toHaveLength(1));
  let isThere = true;
  let [pings, now, pingedAt, longestQuiet, endedAt] = [0, 0, 0, 0, 0];
  socket.on('ping', () => {
    pings++;
    longestQuiet = Math.max(longestQuiet, now - pingedAt);
    pingedAt = now;
    if (isThere) socket.pong();
  });
  socket.on('close', () => {
    endedAt = now;
  });
  /** Somebody who speaks does so every 20 s, as heartbeats do, and is answered. */
  const pass = async (ms: number, speaks = false) => {
    const until = now + ms;
    for (; now < until; now += STEP) {
      if (speaks && now % 20_000 === 0) socket.send(Buffer.from('.'));
      await new Promise((resolve) => setTimeout(resolve, 10));
      vi.advanceTimersByTime(STEP);
      await new Promise((resolve) => setTimeout(resolve, 10));
    }
  };

  await pass(10 * MINUTE, true);
  expect(pings).toBe(0);
  pingedAt = now;
  await pass(10 * MINUTE);
  expect(pings).toBeGreaterThan(9);
  expect(longestQuiet).toBeLessThan(MINUTE);
  isThere = false;
  const lost = now;
  await pass(3 * MINUTE);
  expect(endedAt - lost).toBeGreaterThan(1.5 * MINUTE);
  expect(endedAt - lost).toBeLessThanOrEqual(2.5 * MINUTE);
}, 20_000);
