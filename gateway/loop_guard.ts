import type { IncomingHttpHeaders } from 'node:http';

const NAME = 'kestro-chat';

/**
 * Goes with all that a gateway asks for. No gateway can know all names that lead to itself from outside, or to
 * another one that does; but proxies on the way pass this header on, which is made for that (RFC 8586).
 */
export const LOOP_HEADER = { 'cdn-loop': NAME };

/** Whether a gateway asks: one that asked itself could be sent in circles. */
export function isFromGateway(headers: IncomingHttpHeaders): boolean {
  return String(headers['cdn-loop'] ?? '').includes(NAME);
}
