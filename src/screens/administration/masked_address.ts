/** Masks most of an address. The beginning of an IP address stays visible. Returns "" if there is none. */
export function maskedAddress(address: string): string {
  if (address === '') return '';
  const start = /^(\d{1,3}\.\d{1,3})\.\d{1,3}\.\d{1,3}$/.exec(address)?.[1];
  if (start) return `${start}.***.***`;
  if (address.includes(':')) {
    return `${address.split(':').filter(Boolean).slice(0, 2).join(':')}:••••:••••`;
  }
  return address.length < 9 ? '••••' : `${address.slice(0, 3)}••••${address.slice(-2)}`;
}

/** Masks most of a banned address. Of an IPv4 address, only the last number stays visible. */
export function maskedBanAddress(address: string): string {
  if (address === '') return '•••.•••.•••.•••';
  const end = /^(?:\d{1,3}\.){3}(\d{1,3})$/.exec(address)?.[1];
  if (end) return `•••.•••.•••.${end}`;
  return address.length < 5 ? '••••' : `${address.slice(0, 2)}••••${address.slice(-2)}`;
}
