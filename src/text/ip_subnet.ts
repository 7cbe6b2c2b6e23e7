/** An IPv4 address without the dress of an IPv6 one that some sockets give it. */
export function plainAddress(address: string): string {
  return address.replace(/^::ffff:(?=\d+\.)/i, '');
}

/** With IPv6 a single customer has a whole network of addresses. */
export function subnetOf(address: string): string {
  return prefixOf(address, 3);
}

/** What stays of a phone's address: of an IPv6 one it changes the second half by itself. */
export function lastingPartOf(address: string): string {
  return prefixOf(address, 4);
}

function prefixOf(address: string, ipv6Groups: number): string {
  const plain = plainAddress(address);
  if (!plain.includes(':')) return plain;
  const [beforeGap = ''] = plain.split('::');
  return [...beforeGap.split(':'), '0', '0', '0'].slice(0, ipv6Groups).join(':');
}
