import { textOf } from '../text/lenient_json';
import type { Envelope } from './envelope';

/** Something that should have worked did not: a refusal of the server, a connection that ended. */
export class StateFailure extends Error {
  override toString(): string {
    return `Bad state: ${this.message}`;
  }
}

/** The caller gave a value that cannot be sent. */
export class ArgumentFailure extends Error {
  override readonly name = 'ArgumentFailure';
}

export class RequestTimeout extends Error {
  override readonly name = 'RequestTimeout';

  constructor(op: string) {
    super(`Kestro V2 request timeout: ${op}`);
  }
}

const MAX_DESCRIPTION_LENGTH = 240;

/** A failure as users and logs see it. */
export function describeError(failure: unknown): string {
  const text = String(failure).replace('Bad state: ', '').trim();
  if (text.length > MAX_DESCRIPTION_LENGTH) {
    return `${text.slice(0, MAX_DESCRIPTION_LENGTH)}…`;
  }
  return text || 'unknown_error';
}

/** The one test for refusals, whatever was asked: `operations` gives this name to all that isn't a yes. */
export function isRefusal({ op, data }: Envelope): boolean {
  const name = op.trim().toUpperCase();
  const code = textOf(data?.code).toUpperCase();
  return name === 'ERR' || name === 'ERROR' || name.endsWith('_ERR') || code.endsWith('_ERROR');
}

/** The server answered, and the answer was no. */
export class ServerRefusal extends StateFailure {
  constructor(
    label: string,
    readonly reply: Envelope,
  ) {
    const code = textOf(reply.data?.code ?? reply.op);
    const message = textOf(reply.data?.message ?? code);
    const suffix = message && message !== code ? ` - ${message}` : '';
    super(`Kestro V2 ${label} failed: ${code || reply.op}${suffix}`);
  }
}
