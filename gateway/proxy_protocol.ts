import { isIP, isIPv6, type Socket } from 'node:net';
import { plainAddress } from '../src/text/ip_subnet';
import { isPublic } from './address_ranges';

/** A reverse proxy in front shares a network with this gateway. Only what it adds itself is believed. */
export function isOwnProxy(peer: string, hop: number): boolean {
  const address = plainAddress(peer);
  return hop === 0 && !isPublic({ address, family: isIP(address) });
}

/** The first line of a connection, by which a server learns for whom it is (PROXY protocol, 1). */
export function proxyLine(phone: string, { remoteAddress, remotePort }: Socket): string {
  const server = remoteAddress ?? '';
  if (!isIP(phone) || !isIP(server)) return 'PROXY UNKNOWN\r\n';
  const isNew = isIPv6(phone) || isIPv6(server);
  const dressed = (address: string) => (isNew && !isIPv6(address) ? `::ffff:${address}` : address);
  const ends = `${dressed(phone)} ${dressed(server)} 0 ${remotePort}`;
  return `PROXY TCP${isNew ? 6 : 4} ${ends}\r\n`;
}
