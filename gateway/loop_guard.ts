import type { IncomingHttpHeaders } from 'node:http';

const NAME = 'kestro-chat';

/**
 * Sent with every request of a gateway. No gateway can know all the names that lead back to it from
 * outside, directly or over another gateway. Proxies pass this header on, which exists to detect
 * such loops (RFC 8586).
 */
export const LOOP_HEADER = { 'cdn-loop': NAME };

/**
 * Whether a request comes from a gateway. A gateway that served its own requests could be
 * sent in an endless loop.
 */
export function isFromGateway(headers: IncomingHttpHeaders): boolean {
  return String(headers['cdn-loop'] ?? '').includes(NAME);
}
