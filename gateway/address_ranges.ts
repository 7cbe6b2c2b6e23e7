import type { LookupAddress } from 'node:dns';
import { BlockList } from 'node:net';
import { networkInterfaces } from 'node:os';

/** Unspecified, loopback and link-local addresses: they always lead to this machine or its direct neighbors. */
export const localRanges = rangesOf([
  ...['0.0.0.0/8', '127.0.0.0/8', '169.254.0.0/16'],
  ...['::/128', '::1/128', 'fe80::/10'],
]);

/** Private, loopback, link-local, test and multicast ranges. */
const reservedIpv4 = rangesOf([
  ...['0.0.0.0/8', '10.0.0.0/8', '100.64.0.0/10', '127.0.0.0/8', '169.254.0.0/16'],
  ...['172.16.0.0/12', '192.0.0.0/24', '192.0.2.0/24', '192.88.99.0/24', '192.168.0.0/16'],
  ...['198.18.0.0/15', '198.51.100.0/24', '203.0.113.0/24', '224.0.0.0/3'],
]);

const publicIpv6 = rangesOf(['2000::/3']);
/** IPv6 ranges reserved for IPv4 tunnels and for documentation. */
const reservedIpv6 = rangesOf(['2001::/23', '2001:db8::/32', '2002::/16', '3fff::/20']);

/** Whether an address is on the public internet, not in a private or reserved range. */
export function isPublic({ address, family }: LookupAddress): boolean {
  if (family !== 6) return !reservedIpv4.check(address);
  return publicIpv6.check(address, 'ipv6') && !reservedIpv6.check(address, 'ipv6');
}

export function isInRanges(ranges: BlockList, { address, family }: LookupAddress): boolean {
  return ranges.check(address, family === 6 ? 'ipv6' : 'ipv4');
}

/** Throws if this machine's addresses can't be listed. Every connection to a server would then fail. */
export function requireInterfaceList(): void {
  try {
    networkInterfaces();
  } catch {
    throw new Error(
      'The network interfaces cannot be listed. With systemd, add AF_NETLINK to RestrictAddressFamilies.',
    );
  }
}

/**
 * Returns this machine's own addresses, or its subnets. Not cached,
 * since they can change while the gateway runs.
 */
export function interfaceRanges(scope: 'machine' | 'network'): BlockList {
  const interfaces = Object.values(networkInterfaces()).flatMap((all) => all ?? []);
  return rangesOf(
    interfaces.map(({ address, family, cidr }) =>
      scope === 'network' && cidr ? cidr : `${address}/${family === 'IPv6' ? 128 : 32}`,
    ),
  );
}

function rangesOf(subnets: readonly string[]): BlockList {
  const ranges = new BlockList();
  for (const subnet of subnets) {
    const [address = '', prefix] = subnet.split('/');
    ranges.addSubnet(address, Number(prefix), address.includes(':') ? 'ipv6' : 'ipv4');
  }
  return ranges;
}
