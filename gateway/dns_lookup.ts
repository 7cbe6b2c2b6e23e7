import type { LookupAddress } from 'node:dns';
import { lookup, Resolver } from 'node:dns/promises';
import { isIP, type LookupFunction } from 'node:net';
import { interfaceRanges, isInRanges, isPublic, localRanges } from './address_ranges';
import { Failure } from './failure';

/**
 * Where a host name comes from: this gateway's settings, the service itself, or anybody, such as the author
 * of a message that links to a picture. The source decides which addresses are allowed for the host.
 */
export type HostSource = 'settings' | 'service' | 'anybody';

/** Bypasses Node's small thread pool, in which lookups for dead links would delay those for the service. */
const resolver = new Resolver({ timeout: 3_000, tries: 2 });

/**
 * Resolves a host to the addresses that may be used. Anyone can point a DNS name at this machine, whose ports
 * must stay closed to pages. So only the settings can allow them, by naming an IP address or `localhost`. If
 * the service runs on this machine under a public name, that name must be in the settings, too. A host named
 * by anybody must be on the public internet, outside this machine's subnets.
 */
export async function findAddresses(
  host: string,
  hostSource: HostSource,
): Promise<LookupAddress[]> {
  const found = await (hostSource === 'anybody'
    ? resolve(host)
    : lookup(host, { all: true })
  ).catch((error) => {
    throw Failure.from(error);
  });
  const ownAddresses = interfaceRanges(hostSource === 'anybody' ? 'network' : 'machine');
  const allowed = found.filter((address) => {
    if (hostSource === 'anybody') return isPublic(address) && !isInRanges(ownAddresses, address);
    if (isInRanges(localRanges, address))
      return hostSource === 'settings' && isAddressOrLocalhost(host);
    return hostSource === 'settings' || !isInRanges(ownAddresses, address);
  });
  if (!allowed.length) {
    if (hostSource === 'settings') {
      const advice = `Point the name to its network address instead of ${found[0]!.address}.`;
      throw new Failure('denied', `${host} leads to this machine. ${advice}`);
    }
    const network = hostSource === 'anybody' ? 'a network that is not public' : 'this machine';
    throw new Failure('denied', `${host} leads to ${network}, which the settings do not name`);
  }
  return allowed;
}

/** Makes a socket use the addresses that were checked, since a second lookup could return different ones. */
export function fixedLookup(addresses: LookupAddress[]): LookupFunction {
  const [{ address, family }] = addresses as [LookupAddress];
  return (_host, { all }, done) => (all ? done(null, addresses) : done(null, address, family));
}

async function resolve(host: string): Promise<LookupAddress[]> {
  if (isIP(host)) return [{ address: host, family: isIP(host) }];
  const [ipv4, ipv6] = await Promise.allSettled([resolver.resolve4(host), resolver.resolve6(host)]);
  if (ipv4.status === 'rejected' && ipv6.status === 'rejected') throw ipv4.reason;
  const found = (result: typeof ipv4, family: number) =>
    result.status === 'fulfilled' ? result.value.map((address) => ({ address, family })) : [];
  return [...found(ipv4, 4), ...found(ipv6, 6)];
}

function isAddressOrLocalhost(host: string): boolean {
  return host === 'localhost' || host.includes(':') || /^[\d.]+$/.test(host);
}
