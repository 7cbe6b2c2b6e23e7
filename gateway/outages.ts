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
  'denied',
];

/** What a proxy says in place of a server that is stopped. */
const NOBODY_BEHIND = [502, 503, 504];

/** An overloaded server answers between its failures: it is there again once it has had none for so long. */
const RECOVERY_MS = 30_000;

/** The lost servers, and for each that answers what ends its recovery. */
const lost = new Map<string, NodeJS.Timeout | undefined>();

/**
 * Tells whoever runs the gateway that a server is lost, and that it is there again. Phones try again and
 * again, and learn only that there is no connection.
 */
export async function logOutages<T>(server: string, connecting: Promise<T>, hint = ''): Promise<T> {
  try {
    const connection = await connecting;
    if (connection instanceof IncomingMessage && isProxyAlone(connection)) {
      lose(server, `HTTP ${connection.statusCode}`);
    } else {
      recover(server);
    }
    return connection;
  } catch (error) {
    const { kind, message } = Failure.from(error);
    const { code = message } = error as NodeJS.ErrnoException;
    if (NOT_THERE.includes(kind)) lose(server, kind === 'tls' ? code + hint : message);
    throw error;
  }
}

function lose(server: string, reason: string): void {
  if (!lost.has(server)) console.error(`${server} cannot be reached: ${reason}`);
  clearTimeout(lost.get(server));
  lost.set(server, undefined);
}

function recover(server: string): void {
  if (!lost.has(server) || lost.get(server)) return;
  const recovery = setTimeout(() => {
    lost.delete(server);
    console.log(`${server} is there again.`);
  }, RECOVERY_MS);
  lost.set(server, recovery.unref());
}

/** The service refuses in JSON, with whatever status. */
function isProxyAlone({ statusCode = 0, headers }: IncomingMessage): boolean {
  return NOBODY_BEHIND.includes(statusCode) && !headers['content-type']?.includes('json');
}
