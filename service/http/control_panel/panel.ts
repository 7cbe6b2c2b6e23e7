import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { type Fields, type Read, readFields } from '../../protocol/fields';
import { Refusal } from '../../protocol/refusal';
import type { AccountSession } from '../../state/account_sessions';
import type { Account } from '../../state/accounts';
import type { ServiceState } from '../../state/service_state';

/** Who asks, and what for. */
export interface Visitor<F extends Fields> {
  request: FastifyRequest;
  /** The fields of the body, and those in the path. */
  fields: Read<F>;
}

export interface Owner<F extends Fields> extends Visitor<F> {
  account: Account;
  session: AccountSession;
}

type Method = 'GET' | 'POST' | 'PATCH' | 'DELETE';
/** What stands in the reply beside `ok`. */
type Result = object | undefined;

/**
 * The API of the accounts. Each reply says `ok`: true with what was asked for, false with the
 * `error` code of a refusal.
 */
export class ControlPanel {
  constructor(
    private readonly http: FastifyInstance,
    readonly state: ServiceState,
  ) {
    http.setErrorHandler((error, _request, reply) => refuse(reply, error));
    http.setNotFoundHandler((_request, reply) => refuse(reply, new Refusal('NOT_FOUND')));
  }

  /** A request that needs no account. */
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

  /** A request about the account that the caller is signed in to. */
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
  const { code, words } =
    error instanceof Refusal ? error : { code: 'BAD_REQUEST', words: String(error) };
  return reply.code(STATUS[code] ?? 400).send({ ok: false, error: code, message: words });
}
