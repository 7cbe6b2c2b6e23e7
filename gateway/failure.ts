import type { NetworkFailureKind } from '../src/platform/network';

/** Why a server could not be reached, as reported to the page. */
export class Failure extends Error {
  constructor(
    readonly kind: NetworkFailureKind,
    message: string,
  ) {
    super(message);
  }

  /** Converts an error from a socket or a request, and determines its kind. */
  static from(error: unknown): Failure {
    if (error instanceof Failure) return error;
    const { code = '', message } = error as NodeJS.ErrnoException;
    return new Failure(kindOf(code, message), message || code);
  }
}

const KIND_BY_CODE: Record<string, NetworkFailureKind> = {
  ECONNREFUSED: 'refused',
  EHOSTUNREACH: 'unreachable',
  ENETUNREACH: 'unreachable',
  EHOSTDOWN: 'unreachable',
  ENETDOWN: 'unreachable',
  EADDRNOTAVAIL: 'unreachable',
  EAFNOSUPPORT: 'unreachable',
  ENOTFOUND: 'dns',
  ENODATA: 'dns',
  ESERVFAIL: 'dns',
  ETIMEOUT: 'dns',
  EAI_AGAIN: 'dns',
  EAI_FAIL: 'dns',
  ETIMEDOUT: 'timeout',
  ECONNRESET: 'reset',
  EPIPE: 'reset',
};

const TLS_CODES =
  /^(ERR_TLS|ERR_SSL|EPROTO|CERT|CRL|UNABLE_TO|DEPTH_ZERO|SELF_SIGNED|HOSTNAME|INVALID_)/;

function kindOf(code: string, message: string): NetworkFailureKind {
  // Node reports a peer that hangs up during the TLS handshake as a plain reset.
  if (TLS_CODES.test(code) || message.includes('before secure TLS connection')) return 'tls';
  return KIND_BY_CODE[code] ?? 'other';
}
