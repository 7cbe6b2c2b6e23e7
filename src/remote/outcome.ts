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

/** The result of a request that the user made to a server. */
export type Outcome = { readonly status: 'done'; readonly reply: JsonObject } | Failure;

interface Refused {
  readonly status: 'refused';
  /** The server's code, "" without one. */
  readonly code: string;
  /** Text shown to the user. */
  readonly reason: string;
  /** The server has sent a readable message, not only a code. */
  readonly hasServerMessage: boolean;
}

/** Why something was not done, or may not have been. */
export type Failure =
  | Refused
  /** The server may have carried out the request or not. */
  | {
      readonly status: 'unanswered';
      /** Text shown to the user if there was a reply, but it leaves the result open. */
      readonly reason?: string;
    }
  /** Nothing was sent. */
  | { readonly status: 'notConnected' };

/** The text shown to the user; `unanswered` is the one for a missing reply. */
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
 * The outcome of an error reply. That of a paid request counts as unanswered, unless it proves that
 * nothing was done.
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
 * For requests that are retried automatically: the returned function tells after each error reply
 * whether to try again. Two readable messages from the server end the attempts, even if their codes
 * are unknown.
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
  /** Whether the reply means success, if it doesn't say so in one of the usual ways. */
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

/** Whether the reply means success. Older parts of the server have their own ways to say so. */
export function isAccepted(reply: JsonObject | null): reply is JsonObject {
  if (!reply || reply.ok === false) return false;
  if (reply.ok === true || reply.success === true) return true;
  return (
    ['ok', 'true', '1', '200', 'success', 'accepted'].includes(statusIn(reply)) ||
    textOf(reply.code) === '200'
  );
}

/** For those parts of the server that report success in only one way. */
export const isOk = ({ ok }: JsonObject): boolean => ok === true;

/** `status` comes last: it may be that of the requested object, such as "active". */
function statusIn(reply: JsonObject): string {
  return textOf(firstOf(reply, 'ok', 'success', 'status')).toLowerCase();
}

/** Already deleted, or already created: maybe by an earlier attempt whose reply was lost. */
const POSSIBLY_DONE = /NOT_FOUND|EXISTS/;

/**
 * Returns the outcome of a request. If its reply, or that of an earlier attempt, may have been
 * lost, the server's current state decides. `read` loads that state, null if there is no reply;
 * `isDone` checks it for the requested change, and must not match what was there before.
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
