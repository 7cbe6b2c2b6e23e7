/*
 * Checks how many bytes at the start of a connection belong to the PROXY line and which address
 * they carry: undefined means that more bytes are needed, length 0 that nothing is to be skipped.
 * Peers are checked separately, and an IPv4-mapped loopback address counts as loopback.
 */
import { expect, test } from 'vitest';
import { isGateway, readProxyLine } from './client_address';

test.each([
  ['PROXY TCP4 198.51.100.7 127.0.0.1 4000 4100\r\n\0\0', { length: 45, address: '198.51.100.7' }],
  ['PROXY TCP6 2001:db8::7 ::ffff:127.0.0.1 0 41\r\n', { length: 46, address: '2001:db8::7' }],
  ['PROXY TCP6 ::ffff:192.0.2.7 ::1 0 41\r\n', { length: 38, address: '192.0.2.7' }],
  ['PROXY UNKNOWN\r\n', { length: 15 }],
  ['PRO', undefined],
  ['PROXY TCP4 198.51', undefined],
  ['\0\0\0\x02{}', { length: 0 }],
  [`PROXY ${'x'.repeat(200)}\r\n`, { length: 0 }],
])(
  'parses the PROXY protocol header at the start of a connection: %j is read as %j',
  (received, told) => {
    expect(readProxyLine(Buffer.from(received, 'latin1'))).toEqual(told);
  },
);

test("accepts a client's address only from the gateway on this machine", () => {
  expect(['127.0.0.1', '::1', '::ffff:127.0.0.1'].every((peer) => isGateway(peer))).toBe(true);
  expect(['192.168.0.1', '::ffff:10.0.0.1'].some((peer) => isGateway(peer))).toBe(false);
  // Even a loopback peer fails once the hop is not 0.
  expect(isGateway('127.0.0.1', 1)).toBe(false);
});
