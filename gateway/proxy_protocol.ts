import { isIP, isIPv6, type Socket } from 'node:net';
import { plainAddress } from '../src/text/ip_subnet';
import { isPublic } from './address_ranges';

/**
 * Whether an address belongs to the reverse proxy in front of this gateway, which is on the same private
 * network. Only the client address that this proxy adds is trusted.
 */
export function isOwnProxy(peer: string, hop: number): boolean {
  const address = plainAddress(peer);
  return hop === 0 && !isPublic({ address, family: isIP(address) });
}

/** The first line sent over a connection, which contains the client's address (PROXY protocol, version 1). */
export function proxyLine(clientAddress: string, { remoteAddress, remotePort }: Socket): string {
  const serverAddress = remoteAddress ?? '';
  if (!isIP(clientAddress) || !isIP(serverAddress)) return 'PROXY UNKNOWN\r\n';
  const isIpv6 = isIPv6(clientAddress) || isIPv6(serverAddress);
  const withFamily = (address: string) =>
    isIpv6 && !isIPv6(address) ? `::ffff:${address}` : address;
  const addresses = `${withFamily(clientAddress)} ${withFamily(serverAddress)} 0 ${remotePort}`;
  return `PROXY TCP${isIpv6 ? 6 : 4} ${addresses}\r\n`;
}
