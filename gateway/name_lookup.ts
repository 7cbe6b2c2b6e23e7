import type { LookupAddress } from 'node:dns';
import { lookup } from 'node:dns/promises';
import { BlockList, type LookupFunction } from 'node:net';
import { networkInterfaces } from 'node:os';
import { Failure } from './failure';

/** Who says that a host belongs to the service: this gateway's settings, or the service itself. */
export type NamedBy = 'settings' | 'service';

/** Addresses that mean this machine, or its very neighbours, on whatever machine they are used. */
const inner = new BlockList();
inner.addSubnet('0.0.0.0', 8);
inner.addSubnet('127.0.0.0', 8);
inner.addSubnet('169.254.0.0', 16);
inner.addAddress('::', 'ipv6');
inner.addAddress('::1', 'ipv6');
inner.addSubnet('fe80::', 10, 'ipv6');

/**
 * Looks up where a host is. A name can be made to lead to this machine, whose ports are not for
 * pages: only the settings can open them, by an address or as `localhost`. A server that shares this
 * machine under its public name must stand in the settings too.
 */
export async function findAddresses(host: string, namedBy: NamedBy): Promise<LookupAddress[]> {
  const found = await lookup(host, { all: true }).catch((error) => {
    throw Failure.from(error);
  });
  const own = ownAddresses();
  const allowed = found.filter(({ address, family }) => {
    const type = family === 6 ? 'ipv6' : 'ipv4';
    if (inner.check(address, type)) return namedBy === 'settings' && isNoName(host);
    return namedBy === 'settings' || !own.check(address, type);
  });
  if (!allowed.length) {
    throw new Failure('denied', `${host} leads to this machine, which the settings do not name`);
  }
  return allowed;
}

/** Has a socket connect to the addresses that were found: a second look-up could find others. */
export function lookupOf(addresses: LookupAddress[]): LookupFunction {
  const [{ address, family }] = addresses as [LookupAddress];
  return (_host, { all }, done) => (all ? done(null, addresses) : done(null, address, family));
}

function ownAddresses(): BlockList {
  const own = new BlockList();
  for (const { address, family } of Object.values(networkInterfaces()).flatMap(
    (all) => all ?? [],
  )) {
    own.addAddress(address, family === 'IPv6' ? 'ipv6' : 'ipv4');
  }
  return own;
}

function isNoName(host: string): boolean {
  return host === 'localhost' || host.includes(':') || /^[\d.]+$/.test(host);
}
