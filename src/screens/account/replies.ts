import { type TranslationKey, tr } from '../../i18n/translations';
import { refusalReason } from '../../remote/refusal_reason';
import { type Data, firstOf, integerOf, textOf } from '../../text/lenient';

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

/** Codes with which servers refuse, each possibly inside a longer text; the first one counts. */
const REFUSALS: readonly (readonly [code: string, words: TranslationKey])[] = [
  ['INVALID_LOGIN', 'invalid_credentials'],
  ['INVALID_CREDENTIALS', 'invalid_credentials'],
  ['TOO_MANY_TRIES', 'err_too_many_tries'],
  ['ACCOUNT_DISABLED', 'account_disabled'],
  ['EMAIL_EXISTS', 'email_already_exists'],
  ['OTP_COOLDOWN', 'otp_cooldown'],
  ['OTP_RATE_LIMIT', 'otp_rate_limit'],
  ['OTP_MAIL_UNAVAILABLE', 'otp_mail_unavailable'],
  ['OTP_NOT_FOUND', 'otp_not_found'],
  ['OTP_LOCKED', 'otp_locked'],
  ['OTP_EXPIRED', 'otp_expired'],
  ['OTP_INVALID', 'otp_invalid'],
  ['INVALID_OTP', 'otp_invalid'],
  ['GOOGLE_OAUTH_NOT_CONFIGURED', 'google_signin_not_configured'],
  ['GOOGLE_SIGNIN_CONFIGURATION', 'google_signin_not_configured'],
  ['GOOGLE_OAUTH_CONFIG_UNAVAILABLE', 'google_signin_not_configured'],
  ['GOOGLE_SIGNIN_PLATFORM_UNSUPPORTED', 'google_signin_platform_unsupported'],
  ['GOOGLE_ID_TOKEN_MISSING', 'google_signin_failed'],
  ['OAUTH_VERIFY_FAILED', 'google_signin_failed'],
  ['GOOGLE_SIGNIN_FAILED', 'google_signin_failed'],
  ['INVALID_INPUT', 'invalid_input'],
  ['CURRENT_PASSWORD_WRONG', 'account_password_wrong'],
  ['NOT_AUTHENTICATED', 'account_session_ended'],
  ['SERVICE_NOT_BINDABLE', 'panel_service_not_bindable'],
  ['SERVICE_EXPIRED', 'panel_service_over'],
  ['NAME_TIER_TOO_LOW', 'panel_tier_too_low'],
];

/**
 * Why the server has refused, in the user's language, or as the server says it. Of several replies
 * the first that gives a reason counts; when none does, there was no answer worth the name.
 */
export function refusalText(...replies: readonly (Data | null)[]): string {
  const reasons = replies.flatMap((reply) => [reply?.error, reply?.message]).filter(textOf);
  const [reason] = reasons;
  const known = REFUSALS.find(([code]) => textOf(reason).includes(code));
  if (known) return tr(known[1]);
  return reasons.length > 0 ? refusalReason(...reasons) : tr('account_no_answer');
}
