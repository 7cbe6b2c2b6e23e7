/** An IPv4 address without the dress of an IPv6 one that some sockets give it. */
export function plainAddress(address: string): string {
  return address.replace(/^::ffff:(?=\d+\.)/i, '');
}

/** With IPv6 a single customer has a whole network of addresses. */
export function networkOf(address: string): string {
  const plain = plainAddress(address);
  if (!plain.includes(':')) return plain;
  const [start = ''] = plain.split('::');
  return start.split(':').slice(0, 3).join(':');
}
