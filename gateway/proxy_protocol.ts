import { isIP, isIPv6, type Socket } from 'node:net';
import { plainAddress } from '../src/text/ip_subnet';
import { isPublic } from './address_ranges';

/** A reverse proxy in front shares a network with this gateway. Only what it adds itself is believed. */
export function isOwnProxy(peer: string, hop: number): boolean {
  const address = plainAddress(peer);
  return hop === 0 && !isPublic({ address, family: isIP(address) });
}

/** The first line of a connection, by which a server learns for whom it is (PROXY protocol, 1). */
export function proxyLine(clientAddress: string, { remoteAddress, remotePort }: Socket): string {
  const serverAddress = remoteAddress ?? '';
  if (!isIP(clientAddress) || !isIP(serverAddress)) return 'PROXY UNKNOWN\r\n';
  const isIpv6 = isIPv6(clientAddress) || isIPv6(serverAddress);
  const withFamily = (address: string) =>
    isIpv6 && !isIPv6(address) ? `::ffff:${address}` : address;
  const addresses = `${withFamily(clientAddress)} ${withFamily(serverAddress)} 0 ${remotePort}`;
  return `PROXY TCP${isIpv6 ? 6 : 4} ${addresses}\r\n`;
}
