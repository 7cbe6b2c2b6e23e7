import { IncomingMessage } from 'node:http';
import type { NetworkFailureKind } from '../src/platform/network';
import { Failure } from './failure';

const OUTAGE_KINDS: readonly NetworkFailureKind[] = [
  'refused',
  'unreachable',
  'dns',
  'timeout',
  'reset',
  'tls',
  'denied',
];

/** TLS errors that wrong settings can cause. Others, such as expired certificates, are logged without hints. */
const HINT_CODES = /^(ERR_SSL_.*|EPROTO|ECONNRESET)$/;

/** Status codes of a reverse proxy whose server is down. */
const PROXY_ERROR_STATUSES = [502, 503, 504];

/**
 * An outage ends this long after the first successful request, unless another one fails in the meantime: an
 * overloaded server still answers some requests.
 */
const RECOVERY_MS = 30_000;

/** The servers with an outage. Once a server answers again, it has a timer that ends the outage. */
const lostServers = new Map<string, NodeJS.Timeout | undefined>();

/**
 * Logs for the operator when a server can't be reached, and when it is available again. Phones only notice
 * that there is no connection, and keep retrying.
 */
export async function logOutages<T>(server: string, connecting: Promise<T>, hint = ''): Promise<T> {
  try {
    const connection = await connecting;
    if (connection instanceof IncomingMessage && isProxyError(connection)) {
      markLost(server, `HTTP ${connection.statusCode}`);
    } else {
      startRecovery(server);
    }
    return connection;
  } catch (error) {
    const { kind, message } = Failure.from(error);
    const { code = '' } = error as NodeJS.ErrnoException;
    const needsHint = kind === 'tls' && HINT_CODES.test(code);
    if (OUTAGE_KINDS.includes(kind)) markLost(server, needsHint ? code + hint : message);
    throw error;
  }
}

function markLost(server: string, reason: string): void {
  if (!lostServers.has(server)) console.error(`${server} cannot be reached: ${reason}`);
  clearTimeout(lostServers.get(server));
  lostServers.set(server, undefined);
}

function startRecovery(server: string): void {
  if (!lostServers.has(server) || lostServers.get(server)) return;
  const recovery = setTimeout(() => {
    lostServers.delete(server);
    console.log(`${server} is available again.`);
  }, RECOVERY_MS);
  lostServers.set(server, recovery.unref());
}

/**
 * Whether a reply is a reverse proxy's own error page. The service's
 * error replies are JSON, whatever their status.
 */
function isProxyError({ statusCode = 0, headers }: IncomingMessage): boolean {
  return PROXY_ERROR_STATUSES.includes(statusCode) && !headers['content-type']?.includes('json');
}
