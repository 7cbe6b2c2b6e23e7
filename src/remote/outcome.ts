import { type TranslationKey, tr } from '../i18n/translations';
import { firstOf, type JsonObject, objectOf, textOf } from '../text/lenient_json';
import {
  hasReason,
  isDefiniteRefusal,
  isExplained,
  isRetryable,
  isTransient,
  isVerdict,
  type RefusalMessages,
  refusalCode,
  refusalText,
} from './refusal';

/** What became of something that the user asked a server for. */
export type Outcome = { readonly status: 'done'; readonly reply: JsonObject } | Failure;

interface Refused {
  readonly status: 'refused';
  /** The server's own, "" for none. */
  readonly code: string;
  /** In words for the user. */
  readonly reason: string;
  /** The server has said so in words, not only by a code. */
  readonly hasServerMessage: boolean;
}

/** Why something was not done, or may not have been. */
export type Failure =
  | Refused
  /** The server may have done it or not. */
  | {
      readonly status: 'unanswered';
      /** What it has said all the same, in words for the user. */
      readonly reason?: string;
    }
  /** Nothing was sent. */
  | { readonly status: 'notConnected' };

/** For the user; `unanswered` says what it means here that nothing came back. */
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

/** The outcome of what a server has refused, or may only seem to have refused. */
export function refusedBy(reply: JsonObject, messages: RefusalMessages = {}): Failure {
  const reason = refusalText(reply, messages);
  if (messages.isPaid && !isDefiniteRefusal(reply, messages.byCode)) {
    return { status: 'unanswered', reason: `${reason}\n${tr('never_paid_twice')}` };
  }
  return {
    status: 'refused',
    code: refusalCode(reply),
    reason,
    hasServerMessage: isExplained(reply),
  };
}

/** The outcome of what the app itself doesn't let through. */
export function refusedFor(reason: string): Failure {
  return { status: 'refused', code: '', reason, hasServerMessage: true };
}

/**
 * For a request that is sent again by itself: tells after each refusal whether the next try may do. Words are an
 * answer, also under a code that nobody knows: whoever has heard them twice need not ask a third time.
 */
export function retryPolicy(): (refusal: Refused) => boolean {
  let messagesReceived = 0;
  return ({ code, hasServerMessage }) => {
    if (hasServerMessage && !isTransient(code)) messagesReceived += 1;
    return isRetryable(code) && messagesReceived < 2;
  };
}

/** How the replies to one family of requests are read. */
export interface Reading extends RefusalMessages {
  /** Whether the reply says that it is done, where that isn't said in one of the usual ways. */
  readonly isDone?: (reply: JsonObject) => boolean;
}

/** The outcome of a request over HTTP, by the JSON that comes back; it never fails. */
export async function outcomeOf(
  request: Promise<unknown>,
  { isDone = isAccepted, ...messages }: Reading = {},
): Promise<Outcome> {
  const reply = objectOf(await request.catch(() => null));
  if (!isVerdict(reply)) return { status: 'unanswered' };
  if (isDone(reply)) return { status: 'done', reply };
  const isRefusal = statusIn(reply) !== '' || hasReason(reply);
  return isRefusal ? refusedBy(reply, messages) : { status: 'unanswered' };
}

/** Whether the server says yes. Its older parts do so in words of their own. */
export function isAccepted(reply: JsonObject | null): reply is JsonObject {
  if (!reply || reply.ok === false) return false;
  if (reply.ok === true || reply.success === true) return true;
  return (
    ['ok', 'true', '1', '200', 'success', 'accepted'].includes(statusIn(reply)) ||
    textOf(reply.code) === '200'
  );
}

/** For those parts of the server that say yes in one way only. */
export const isOk = ({ ok }: JsonObject): boolean => ok === true;

/** The status comes last: it may be that of what was asked for, such as "active". */
function statusIn(reply: JsonObject): string {
  return textOf(firstOf(reply, 'ok', 'success', 'status')).toLowerCase();
}

/**
 * What was to go isn't there, or what was to come is: perhaps since an earlier try, whose answer was lost.
 */
const POSSIBLY_DONE = /NOT_FOUND|EXISTS/;

/**
 * What became of a request that may have got no answer, or of one before it: then what the server tells of
 * it now counts. `read` asks for that, and gives null where the server doesn't tell; `isDone` looks for what
 * was wanted, and must not find what was there before.
 *
 *     settle(account.send('postJson', '/names', { nickname }), readNames, (names) => names.some(...))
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
