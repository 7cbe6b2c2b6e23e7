import { createServer } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cleanUp, listen, openGateway, openTunnel, startServiceWith } from './testing';

const MINUTE = 60_000;
const STEP = 5_000;

beforeEach(() => void vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] }));

afterEach(async () => {
  vi.useRealTimers();
  await cleanUp();
});

test('pings only idle connections, and ends them once the page no longer responds', async () => {
  const echo = createServer((socket) => socket.pipe(socket).on('error', () => {}));
  const port = await listen(echo);
  const gateway = await openGateway({ serviceUrl: await startServiceWith(port) });
  const { socket, received } = openTunnel(gateway, `/tunnel/tcp?host=127.0.0.1&port=${port}`, {
    autoPong: false,
  });
  await vi.waitFor(() => expect(received).toHaveLength(1));
  let isResponding = true;
  let [pings, now, pingedAt, longestGap, endedAt] = [0, 0, 0, 0, 0];
  socket.on('ping', () => {
    pings++;
    longestGap = Math.max(longestGap, now - pingedAt);
    pingedAt = now;
    if (isResponding) socket.pong();
  });
  socket.on('close', () => {
    endedAt = now;
  });
  /** Lets time pass. With `isSending`, the page sends a message every 20 s, as heartbeats do, and gets a reply. */
  const advance = async (ms: number, isSending = false) => {
    const until = now + ms;
    for (; now < until; now += STEP) {
      if (isSending && now % 20_000 === 0) socket.send(Buffer.from('.'));
      await new Promise((resolve) => setTimeout(resolve, 10));
      vi.advanceTimersByTime(STEP);
      await new Promise((resolve) => setTimeout(resolve, 10));
    }
  };

  await advance(10 * MINUTE, true);
  expect(pings).toBe(0);
  pingedAt = now;
  await advance(10 * MINUTE);
  expect(pings).toBeGreaterThan(9);
  expect(longestGap).toBeLessThan(MINUTE);
  isResponding = false;
  const stoppedAt = now;
  await advance(3 * MINUTE);
  expect(endedAt - stoppedAt).toBeGreaterThan(1.5 * MINUTE);
  expect(endedAt - stoppedAt).toBeLessThanOrEqual(2.5 * MINUTE);
}, 20_000);
