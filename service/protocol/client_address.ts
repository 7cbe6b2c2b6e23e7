import { isIP } from 'node:net';
import { plainAddress } from '../../src/text/ip_subnet';

/** Marks a first line with the client's address. No frame can start like this. */
const PROXY_PREFIX = Buffer.from('PROXY ');
const MAX_LINE = 107;

/**
 * Whether a peer is the gateway, which runs on this machine and connects on behalf of phones. Only the
 * gateway is trusted to report a client's address: over HTTP in a header, over TCP in the first line.
 */
export function isGateway(peer: string, hop = 0): boolean {
  return hop === 0 && /^(127\.|::1$)/.test(plainAddress(peer));
}

/**
 * Reads the line "PROXY TCP4 client server clientPort serverPort" at the start of a connection. Returns
 * undefined while the line is incomplete, and omits `address` if the line contains none.
 */
export function readProxyLine(received: Buffer): { length: number; address?: string } | undefined {
  const prefix = received.subarray(0, PROXY_PREFIX.length);
  if (!prefix.equals(PROXY_PREFIX.subarray(0, prefix.length))) return { length: 0 };
  const end = received.subarray(0, MAX_LINE).indexOf('\r\n');
  if (end < 0) return received.length < MAX_LINE ? undefined : { length: 0 };
  const address = plainAddress(received.toString('latin1', 0, end).split(' ')[2] ?? '');
  return { length: end + 2, ...(isIP(address) && { address }) };
}
