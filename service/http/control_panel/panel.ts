import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { type Fields, type Read, readFields } from '../../protocol/fields';
import { Refusal } from '../../protocol/refusal';
import type { Session } from '../../requests/session';
import type { AccountSession } from '../../state/account_sessions';
import type { Account } from '../../state/accounts';
import type { ServiceState } from '../../state/service_state';

/** A request with its parsed fields. */
export interface Visitor<F extends Fields> {
  request: FastifyRequest;
  /** The fields of the body and of the path. */
  fields: Read<F>;
}

export interface Owner<F extends Fields> extends Visitor<F> {
  account: Account;
  session: AccountSession;
}

type Method = 'GET' | 'POST' | 'PATCH' | 'DELETE';
/** The fields of the reply besides `ok`. */
type Result = object | undefined;

/**
 * The API for accounts. Each reply has a field `ok`: true with the requested data, or
 * false with an `error` code.
 */
export class ControlPanel {
  constructor(
    private readonly http: FastifyInstance,
    readonly state: ServiceState,
    /** The clients that are connected to the realtime server. */
    readonly clients: ReadonlySet<Session>,
  ) {
    http.setErrorHandler((error, _request, reply) => refuse(reply, error));
    http.setNotFoundHandler((_request, reply) => refuse(reply, new Refusal('NOT_FOUND')));
  }

  /** Registers a request that needs no account. */
  forAnybody<F extends Fields>(
    method: Method,
    path: string,
    fields: F,
    run: (visitor: Visitor<F>) => Result,
  ): void {
    this.http.route({
      method,
      url: path,
      handler: async (request) => {
        const data = { ...(request.body as object), ...(request.params as object) };
        return { ok: true, ...run({ request, fields: readFields(fields, data) }) };
      },
    });
  }

  /** Registers a request about the account to which the caller is signed in. */
  forOwner<F extends Fields>(
    method: Method,
    path: string,
    fields: F,
    run: (owner: Owner<F>) => Result,
  ): void {
    this.forAnybody(method, path, fields, (visitor) => {
      const token = /^Bearer (.+)$/.exec(visitor.request.headers.authorization ?? '')?.[1];
      const session = this.state.accountSessions.findByToken(token ?? '');
      const account = session && this.state.accounts.get(session.accountId);
      if (!account) throw new Refusal('NOT_AUTHENTICATED');
      session.lastSeenAt = new Date();
      session.lastIp = visitor.request.ip;
      return run({ ...visitor, account, session });
    });
  }
}

const STATUS: Record<string, number> = { NOT_AUTHENTICATED: 401, NOT_FOUND: 404 };

function refuse(reply: FastifyReply, error: unknown): FastifyReply {
  const { code, text } =
    error instanceof Refusal ? error : new Refusal('BAD_REQUEST', String(error));
  return reply.code(STATUS[code] ?? 400).send({ ok: false, error: code, message: text });
}
