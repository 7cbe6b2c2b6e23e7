import type { IncomingHttpHeaders } from 'node:http';

const NAME = 'kestro-chat';

/**
 * Sent with every request that a gateway makes. A gateway can't know every name that
 * leads back to it, directly or through another gateway. This header exists to detect
 * such loops (RFC 8586), and proxies pass it on.
 */
export const LOOP_HEADER = { 'cdn-loop': NAME };

/**
 * Whether a request comes from a gateway. A gateway that served its own
 * requests could end up in an endless loop.
 */
export function isFromGateway(headers: IncomingHttpHeaders): boolean {
  return String(headers['cdn-loop'] ?? '').includes(NAME);
}
