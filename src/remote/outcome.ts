import { type TranslationKey, tr } from '../i18n/translations';
import { firstOf, type JsonObject, objectOf, textOf } from '../text/lenient_json';
import {
  hasReason,
  hasServerMessage,
  isConclusive,
  isDefiniteRefusal,
  isRetryable,
  isTransient,
  type RefusalMessages,
  refusalCode,
  refusalText,
} from './refusal';

/** The result of a request to a server. */
export type Outcome = { readonly status: 'done'; readonly reply: JsonObject } | Failure;

interface Refused {
  readonly status: 'refused';
  /** The server's error code, "" if there is none. */
  readonly code: string;
  /** The message shown to the user. */
  readonly reason: string;
  /** Whether the server has sent a readable message, not only a code. */
  readonly hasServerMessage: boolean;
}

/** Why a request wasn't carried out, or may not have been. */
export type Failure =
  | Refused
  /** It is unknown whether the server has carried out the request. */
  | {
      readonly status: 'unanswered';
      /** The message shown to the user if there was a reply, but it didn't reveal the result. */
      readonly reason?: string;
    }
  /** Nothing was sent. */
  | { readonly status: 'notConnected' };

/** The message shown to the user; `unanswered` is used if there was no reply. */
export function failureText(
  failure: Failure,
  unanswered: TranslationKey = 'request_unanswered',
): string {
  switch (failure.status) {
    case 'refused':
      return failure.reason;
    case 'unanswered':
      return failure.reason ?? tr(unanswered);
    case 'notConnected':
      return tr('message_not_connected');
  }
}

/**
 * Turns an error reply into an outcome. For a paid request, the outcome is "unanswered" unless the
 * reply proves that nothing was done.
 */
export function failureFromReply(reply: JsonObject, messages: RefusalMessages = {}): Failure {
  const reason = refusalText(reply, messages);
  if (messages.isPaid && !isDefiniteRefusal(reply, messages.byCode)) {
    return { status: 'unanswered', reason: `${reason}\n${tr('never_paid_twice')}` };
  }
  return {
    status: 'refused',
    code: refusalCode(reply),
    reason,
    hasServerMessage: hasServerMessage(reply),
  };
}

/** The outcome of a request that the app itself rejects. */
export function localRefusal(reason: string): Failure {
  return { status: 'refused', code: '', reason, hasServerMessage: true };
}

/**
 * For requests that are retried automatically. The returned function decides after each error reply
 * whether to try again. It gives up after two readable messages from the server, even if their codes
 * are unknown. Messages with a transient code don't count.
 */
export function retryPolicy(): (refusal: Refused) => boolean {
  let messagesReceived = 0;
  return ({ code, hasServerMessage }) => {
    if (hasServerMessage && !isTransient(code)) messagesReceived += 1;
    return isRetryable(code) && messagesReceived < 2;
  };
}

/** How the replies to one kind of request are interpreted. */
export interface ReplyRules extends RefusalMessages {
  /** Whether the reply means success. Replaces the usual check, `isAccepted`. */
  readonly isDone?: (reply: JsonObject) => boolean;
}

/** Turns an HTTP request into an outcome, based on the JSON of its reply. Never rejects. */
export async function outcomeOf(
  request: Promise<unknown>,
  { isDone = isAccepted, ...messages }: ReplyRules = {},
): Promise<Outcome> {
  const reply = objectOf(await request.catch(() => null));
  if (!isConclusive(reply)) return { status: 'unanswered' };
  if (isDone(reply)) return { status: 'done', reply };
  const isRefusal = statusIn(reply) !== '' || hasReason(reply);
  return isRefusal ? failureFromReply(reply, messages) : { status: 'unanswered' };
}

/** Whether the reply means success, which older parts of the server report in different ways. */
export function isAccepted(reply: JsonObject | null): reply is JsonObject {
  if (!reply || reply.ok === false) return false;
  if (reply.ok === true || reply.success === true) return true;
  return (
    ['ok', 'true', '1', '200', 'success', 'accepted'].includes(statusIn(reply)) ||
    textOf(reply.code) === '200'
  );
}

/** For endpoints that report success only with `ok: true`. */
export const isOk = ({ ok }: JsonObject): boolean => ok === true;

/** `status` comes last, since it may belong to the requested object, such as "active". */
function statusIn(reply: JsonObject): string {
  return textOf(firstOf(reply, 'ok', 'success', 'status')).toLowerCase();
}

/** Already deleted, or already created: maybe by an earlier attempt whose reply was lost. */
const POSSIBLY_DONE = /NOT_FOUND|EXISTS/;

/**
 * Returns the outcome of a request. If its reply, or the reply to an earlier attempt, may have been
 * lost, the server's current state decides. `read` loads that state, or null if there is no reply.
 * `isDone` checks whether the state contains the requested change, and must not match the old state.
 *
 *     resolveUnanswered(account.send('postJson', '/names', { nickname }), readNames, (names) => names.some(...))
 */
export async function resolveUnanswered<State>(
  request: Outcome | Promise<Outcome>,
  read: () => State | null | Promise<State | null>,
  isDone: (state: State) => boolean,
): Promise<Outcome> {
  const outcome = await request;
  const mayBeDone =
    outcome.status === 'unanswered' ||
    (outcome.status === 'refused' && POSSIBLY_DONE.test(outcome.code));
  if (!mayBeDone) return outcome;
  const state = await read();
  return state !== null && isDone(state) ? { status: 'done', reply: {} } : outcome;
}
