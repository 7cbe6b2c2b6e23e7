import { tr } from '../i18n/translations';
import { hasReason, refusalWords } from '../remote/refusal';
import { type Data, firstOf, integerOf, textOf } from '../text/lenient';

/**
 * The reply, if it is the server's word. A server in trouble, or whatever stands before it, may have
 * words for that; they don't say what has become of the request.
 */
export function answerIn(reply: Data | null): Data | null {
  return integerOf(reply?.statusCode) < 500 ? reply : null;
}

/** Whether the server has done what it was asked. Its older parts say so in words of their own. */
export function isAccepted(reply: Data | null): reply is Data {
  if (!reply || reply.ok === false) return false;
  if (reply.ok === true || reply.success === true) return true;
  const status = textOf(firstOf(reply, 'status', 'ok', 'success')).toLowerCase();
  return (
    ['ok', 'true', '1', 'success', 'accepted'].includes(status) || textOf(reply.code) === '200'
  );
}

/**
 * Why the server has refused, in words for the user. Of several replies the first that gives a reason
 * counts; when none does, there was no answer worth the name.
 */
export function refusalText(...replies: readonly (Data | null)[]): string {
  const reply = replies.find(hasReason);
  return reply ? refusalWords(reply) : tr('account_no_answer');
}
