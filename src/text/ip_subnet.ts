/** Removes the IPv6 prefix that some sockets add to IPv4 addresses. */
export function plainAddress(address: string): string {
  return address.replace(/^::ffff:(?=\d+\.)/i, '');
}

/**
 * Returns an IPv4 address unchanged, but only the first 48 bits of an IPv6 address, because a
 * single customer can use all addresses that begin with them.
 */
export function customerSubnetOf(address: string): string {
  return prefixOf(address, 3);
}

/** Returns the stable part of an address: phones regularly change the second half of their IPv6 address. */
export function stablePrefixOf(address: string): string {
  return prefixOf(address, 4);
}

function prefixOf(address: string, ipv6Groups: number): string {
  const plain = plainAddress(address);
  if (!plain.includes(':')) return plain;
  const [beforeGap = ''] = plain.split('::');
  return [...beforeGap.split(':'), '0', '0', '0'].slice(0, ipv6Groups).join(':');
}
