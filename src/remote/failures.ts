import { textOf } from '../text/lenient_json';
import type { Envelope } from './envelope';

/** An operation failed: the server rejected it, or the connection ended. */
export class OperationFailure extends Error {
  override toString(): string {
    return `Bad state: ${this.message}`;
  }
}

/** The caller passed a value that can't be sent. */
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

/** Describes an error for logs. */
export function describeError(failure: unknown): string {
  const text = String(failure).replace('Bad state: ', '').trim();
  if (text.length > MAX_DESCRIPTION_LENGTH) {
    return `${text.slice(0, MAX_DESCRIPTION_LENGTH)}…`;
  }
  return text || 'unknown_error';
}

/**
 * Whether the reply is an error. This works for all requests, since `operations` renames other
 * rejections so that this check recognizes them.
 */
export function isRefusal({ op, data }: Envelope): boolean {
  const name = op.trim().toUpperCase();
  const code = textOf(data?.code).toUpperCase();
  return name === 'ERR' || name === 'ERROR' || name.endsWith('_ERR') || code.endsWith('_ERROR');
}

/** The server replied with an error. */
export class ServerRefusal extends OperationFailure {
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
