import type { LookupAddress } from 'node:dns';
import { BlockList } from 'node:net';
import { networkInterfaces } from 'node:os';

/** Addresses that mean this machine, or its very neighbours, on whatever machine they are used. */
export const inner = rangesOf([
  ...['0.0.0.0/8', '127.0.0.0/8', '169.254.0.0/16'],
  ...['::/128', '::1/128', 'fe80::/10'],
]);

/** What IPv4 keeps for private networks, for machines themselves, for tests and for groups. */
const reservedIpv4 = rangesOf([
  ...['0.0.0.0/8', '10.0.0.0/8', '100.64.0.0/10', '127.0.0.0/8', '169.254.0.0/16'],
  ...['172.16.0.0/12', '192.0.0.0/24', '192.0.2.0/24', '192.88.99.0/24', '192.168.0.0/16'],
  ...['198.18.0.0/15', '198.51.100.0/24', '203.0.113.0/24', '224.0.0.0/3'],
]);

const publicIpv6 = rangesOf(['2000::/3']);
/** Tunnels to IPv4 and examples. */
const reservedIpv6 = rangesOf(['2001::/23', '2001:db8::/32', '2002::/16', '3fff::/20']);

/** Whether an address belongs to the public internet, and so to nobody's own network. */
export function isPublic({ address, family }: LookupAddress): boolean {
  if (family !== 6) return !reservedIpv4.check(address);
  return publicIpv6.check(address, 'ipv6') && !reservedIpv6.check(address, 'ipv6');
}

export function includes(ranges: BlockList, { address, family }: LookupAddress): boolean {
  return ranges.check(address, family === 6 ? 'ipv6' : 'ipv4');
}

/** Where this machine is itself, or with its neighbours: its addresses can change while it runs. */
export function ownRanges(scope: 'machine' | 'network'): BlockList {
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
