import { isIP, isIPv6, type Socket } from 'node:net';
import { plainAddress } from '../src/text/ip_subnet';
import { isPublic } from './address_ranges';

/**
 * Whether an address is that of the reverse proxy in front, which shares a private network with
 * this gateway. Only the client address that this proxy itself adds is trusted.
 */
export function isOwnProxy(peer: string, hop: number): boolean {
  const address = plainAddress(peer);
  return hop === 0 && !isPublic({ address, family: isIP(address) });
}

/** The first line of a connection, which tells a server the client's address (PROXY protocol, version 1). */
export function proxyLine(clientAddress: string, { remoteAddress, remotePort }: Socket): string {
  const serverAddress = remoteAddress ?? '';
  if (!isIP(clientAddress) || !isIP(serverAddress)) return 'PROXY UNKNOWN\r\n';
  const isIpv6 = isIPv6(clientAddress) || isIPv6(serverAddress);
  const withFamily = (address: string) =>
    isIpv6 && !isIPv6(address) ? `::ffff:${address}` : address;
  const addresses = `${withFamily(clientAddress)} ${withFamily(serverAddress)} 0 ${remotePort}`;
  return `PROXY TCP${isIpv6 ? 6 : 4} ${addresses}\r\n`;
}
