/*
 * Checks which peers `isOwnProxy` accepts, and passes the output of `proxyLine` to the service's
 * own parser, so that both sides agree on the format.
 */
import type { Socket } from 'node:net';
import { expect, test } from 'vitest';
import { readProxyLine } from '../service/protocol/client_address';
import { isOwnProxy, proxyLine } from './proxy_protocol';

test.each([
  ['127.0.0.1', 0, true],
  ['::ffff:172.18.0.2', 0, true],
  ['fd00::2', 0, true],
  // Only the last address was added by the proxy. The client could have forged the others.
  ['10.0.0.7', 1, false],
  ['8.8.8.8', 0, false],
  ['::ffff:8.8.8.8', 0, false],
])(
  'trusts a proxy only if it is the nearest one and on a private network (%s at hop %i: %s)',
  (peer, hop, isOwn) => {
    expect(isOwnProxy(peer, hop)).toBe(isOwn);
  },
);

test.each([
  ['198.51.100.7', '127.0.0.1', '198.51.100.7'],
  ['198.51.100.7', '::1', '198.51.100.7'],
  ['2001:db8::7', '127.0.0.1', '2001:db8::7'],
  // An invalid address from a proxy.
  ['unknown\r\n', '127.0.0.1', undefined],
])(
  'the service can parse the PROXY protocol header for client %s and server %s',
  (clientAddress, remoteAddress, address) => {
    const line = proxyLine(clientAddress, { remoteAddress, remotePort: 41_000 } as Socket);
    expect(readProxyLine(Buffer.from(line))).toEqual({
      length: line.length,
      ...(address && { address }),
    });
  },
);
