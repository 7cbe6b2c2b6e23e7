/*
 * Drives the seat playback against a fake platform whose clock and network are moved by hand.
 * Connections are collected as they open, so a test can send bytes, end the connection or check
 * that it was closed. Advancing the clock by 0 lets pending connection attempts finish without
 * time passing.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import type { FakeConnection } from '../platform/fake/network';
import { setPlatform } from '../platform/platform';
import { SeatAudio } from './seat_audio';

let device: FakePlatform;
let connections: FakeConnection[];

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
  connections = [];
  device.network.onConnect = (connection) => void connections.push(connection);
});

/**
 * Joins the samples of all chunks, because how they were divided doesn't matter here.
 */
const playedSamples = () => device.liveSound.heard.flatMap((samples) => [...samples!]);

test('plays samples correctly even if the network splits them between packets', async () => {
  const audio = new SeatAudio();
  audio.playSeats('1200', [3]);
  await device.clock.advance(0);
  expect(connections.map(({ port }) => port)).toEqual([16_200]);
  // Samples are little-endian, so 1, 0 is 1. The 2 waits for the next packet's 1 and becomes 2 + 1
  // * 256 = 258; 255, 255 is -1.
  connections[0]!.send(Uint8Array.of(1, 0, 2));
  connections[0]!.send(Uint8Array.of(1, 255, 255));
  await vi.waitFor(() => expect(playedSamples()).toEqual([1, 258, -1]));
  audio.playSeats('1200', []);
  expect(connections[0]!.closed).toBe(true);
});

test('reconnects to a seat 5 s after the connection was lost, even if the seat is requested earlier', async () => {
  const audio = new SeatAudio();
  audio.playSeats('1200', [1]);
  await device.clock.advance(0);
  connections[0]!.end();
  // The seat's channel stays registered while it waits, so these requests neither open a
  // connection nor restart the 5 s timer.
  for (let second = 0; second < 4; second++) {
    audio.playSeats('1200', [1]);
    await device.clock.advance(1000);
  }
  expect(connections).toHaveLength(1);
  await device.clock.advance(1000);
  expect(connections).toHaveLength(2);
  connections[1]!.end();
  // Removing the seat must also cancel the retry that the second loss has just scheduled.
  audio.playSeats('1200', []);
  await device.clock.advance(5000);
  expect(connections).toHaveLength(2);
});

test('a seat that is removed while connecting stays silent', async () => {
  let connect = () => {};
  device.network.onConnect = (connection) => {
    connections.push(connection);
    // Keeps the attempt pending, so the seat is removed before its channel has a socket to
    // destroy.
    return new Promise((resolve) => {
      connect = resolve;
    });
  };
  const audio = new SeatAudio();
  audio.playSeats('1200', [1]);
  audio.playSeats('1200', []);
  connect();
  await device.clock.advance(0);
  expect(connections[0]!.closed).toBe(true);
  expect(device.liveSound.isPlaying).toBe(false);
});

test("doesn't connect to a seat if its port is invalid", async () => {
  // Seat 1 would need port 64000 + 5000 = 69000, above 65535. 'room' becomes NaN, which fails the
  // same comparison.
  new SeatAudio().playSeats('64000', [1, 4]);
  new SeatAudio().playSeats('room', [1]);
  await device.clock.advance(0);
  expect(connections).toEqual([]);
});
