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

const lost = new Set<string>();

/**
 * Tells whoever runs the gateway that a server is lost, and that it is there again. Phones try again and
 * again, and learn only that there is no connection.
 */
export async function watched<T>(server: string, connecting: Promise<T>, hint = ''): Promise<T> {
  try {
    const connection = await connecting;
    if (lost.delete(server)) console.log(`${server} is there again.`);
    return connection;
  } catch (error) {
    const { kind } = Failure.from(error);
    if (NOT_THERE.includes(kind) && !lost.has(server)) {
      lost.add(server);
      const { code, message } = error as NodeJS.ErrnoException;
      console.error(`${server} cannot be reached: ${code ?? message}${kind === 'tls' ? hint : ''}`);
    }
    throw error;
  }
}
