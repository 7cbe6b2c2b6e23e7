import { IncomingMessage } from 'node:http';
import type { NetworkFailureKind } from '../src/platform/network';
import { Failure } from './failure';

const NOT_THERE: readonly NetworkFailureKind[] = [
  'refused',
  'unreachable',
  'dns',
  'timeout',
  'reset',
  'tls',
];

/** What a proxy says in place of a server that is stopped. */
const NOBODY_BEHIND = [502, 503, 504];

const lost = new Set<string>();

/**
 * Tells whoever runs the gateway that a server is lost, and that it is there again. Phones try again and
 * again, and learn only that there is no connection.
 */
export async function watched<T>(server: string, connecting: Promise<T>, hint = ''): Promise<T> {
  try {
    const connection = await connecting;
    if (connection instanceof IncomingMessage && isProxyAlone(connection)) {
      lose(server, `HTTP ${connection.statusCode}`);
    } else if (lost.delete(server)) {
      console.log(`${server} is there again.`);
    }
    return connection;
  } catch (error) {
    const { kind } = Failure.from(error);
    const { code, message } = error as NodeJS.ErrnoException;
    if (NOT_THERE.includes(kind)) lose(server, `${code ?? message}${kind === 'tls' ? hint : ''}`);
    throw error;
  }
}

function lose(server: string, reason: string): void {
  if (lost.has(server)) return;
  lost.add(server);
  console.error(`${server} cannot be reached: ${reason}`);
}

/** The service refuses in JSON, with whatever status. */
function isProxyAlone({ statusCode = 0, headers }: IncomingMessage): boolean {
  return NOBODY_BEHIND.includes(statusCode) && !headers['content-type']?.includes('json');
}
