import { isKey, type TranslationKey, tr, translate } from '../i18n/translations';
import {
  displayTextOf,
  integerOf,
  isUsable,
  type JsonObject,
  objectOf,
  textOf,
} from '../text/lenient_json';

/**
 * Messages for the servers' error codes. If a reply has several codes, the first one with a message
 * counts.
 */
type MessagesByCode = Readonly<Record<string, TranslationKey>>;

/** How the error replies to one kind of request are explained to the user. */
export interface RefusalMessages {
  readonly byCode?: MessagesByCode;
  /** Used if an error reply contains neither a known code nor a readable reason. */
  readonly fallback?: TranslationKey;
  /** Don't use `HINTS` to guess the meaning of an unknown code. */
  readonly ignoresHints?: boolean;
  /** For a paid request, only a known code or status proves that nothing was done. */
  readonly isPaid?: boolean;
}

/** Codes that are about the server's current state, not about the request. */
const TEMPORARY: MessagesByCode = {
  TOO_MANY_TRIES: 'err_too_many_tries',
  TOO_MANY_ATTEMPTS: 'refused_too_fast',
  TOO_MANY_REQUESTS: 'refused_too_fast',
  RATE_LIMIT: 'refused_too_fast',
  SLOW_DOWN: 'refused_too_fast',
  SERVER_BUSY: 'refused_server_busy',
};

/**
 * Messages for codes that mean the same in all replies. After a code with a message, here or in a
 * translation named `err_...`, a request isn't retried automatically, unless the code is `TRANSIENT`.
 */
const MESSAGES: MessagesByCode = {
  INSUFFICIENT_SERVICE_AVAILABLE_COINS: 'service_available_insufficient',
  INSUFFICIENT_COINS: 'service_insufficient_coins',
  NOT_ENOUGH_COINS: 'service_insufficient_coins',
  LOW_BALANCE: 'service_insufficient_coins',
  IDEMPOTENCY_KEY_REUSED: 'service_idempotency_conflict',
  SERVICE_ALREADY_OWNED: 'service_already_owned',
  SERVICE_USD_CHECKOUT_REQUIRED: 'service_needs_dollars',
  COIN_TOPUP_CHECKOUT_REQUIRED: 'coins_need_checkout',
  SERVICE_PLAN_NOT_AVAILABLE: 'service_plan_unavailable',
  SERVICE_PRODUCT_KIND_MISMATCH: 'service_product_mismatch',
  SERVICE_TARGET_NOT_FOUND: 'service_target_not_found',
  SERVICE_NOT_BINDABLE: 'panel_service_not_bindable',
  SERVICE_EXPIRED: 'panel_service_over',
  INVALID_RENEW_ORDER: 'service_renew_invalid',
  ROOM_ORDER_DETAILS_REQUIRED: 'service_room_details_required',
  ROOT_DETAILS_REQUIRED: 'service_root_details_required',
  ROOT_PERIOD_OUTSIDE_ROOM: 'root_period_outside_room',
  ROOT_ALREADY_EXISTS: 'root_already_exists',
  ROOT_NAME_RESERVED_BY_GLOBAL_AUTHORITY: 'root_name_reserved',
  NETWORK_NOT_FOUND: 'service_network_invalid',
  NAME_ALREADY_EXISTS: 'name_already_exists',
  NAME_TIER_TOO_LOW: 'panel_tier_too_low',
  TOO_MANY_NAMES: 'names_full',

  NOT_AUTHENTICATED: 'account_session_doubted',
  INVALID_LOGIN: 'invalid_credentials',
  INVALID_CREDENTIALS: 'invalid_credentials',
  CURRENT_PASSWORD_WRONG: 'account_password_wrong',
  ACCOUNT_DISABLED: 'account_disabled',
  EMAIL_EXISTS: 'email_already_exists',
  OTP_COOLDOWN: 'otp_cooldown',
  OTP_RATE_LIMIT: 'otp_rate_limit',
  OTP_MAIL_UNAVAILABLE: 'otp_mail_unavailable',
  OTP_NOT_FOUND: 'otp_not_found',
  OTP_LOCKED: 'otp_locked',
  OTP_EXPIRED: 'otp_expired',
  OTP_INVALID: 'otp_invalid',
  INVALID_OTP: 'otp_invalid',
  GOOGLE_OAUTH_NOT_CONFIGURED: 'google_signin_not_configured',
  GOOGLE_SIGNIN_CONFIGURATION: 'google_signin_not_configured',
  GOOGLE_OAUTH_CONFIG_UNAVAILABLE: 'google_signin_not_configured',
  GOOGLE_SIGNIN_PLATFORM_UNSUPPORTED: 'google_signin_platform_unsupported',
  GOOGLE_ID_TOKEN_MISSING: 'google_signin_failed',
  OAUTH_VERIFY_FAILED: 'google_signin_failed',
  GOOGLE_SIGNIN_FAILED: 'google_signin_failed',

  CAMERA_NOT_ACTIVE: 'camera_not_active',
  CAMERA_MODS_ONLY: 'camera_refused_admins_only',
  CAMERA_MEMBERS_ONLY: 'camera_refused_members_only',
  CAMERA_DISABLED: 'camera_refused_in_room',
  SERVER_BAN_REQUIRES_ROOT: 'server_wide_requires_root',
  SERVER_UNBAN_REQUIRES_RANK_6_OR_8: 'refused_server_unban',
  FINAL_BAN_REQUIRES_RANK_8: 'refused_final_ban',
  OWNER_PROTECTED: 'refused_owner_protected',
  SAME_MASTER_TIER: 'refused_same_master_tier',
  TARGET_RANK_NOT_LOWER: 'refused_rank_not_lower',
  ROOM_WRITE_LOCKED_BY_OWNER: 'refused_writing_locked',
  MODERATOR_REQUIRED: 'room_permission_denied',
  FORBIDDEN: 'room_permission_denied',
  PERMISSION_KICK_REQUIRED: 'room_permission_denied',
  PERMISSION_MUTE_REQUIRED: 'room_permission_denied',
  PERMISSION_BLOCK_DEVICE_REQUIRED: 'room_permission_denied',
  PERMISSION_BLOCK_IP_REQUIRED: 'room_permission_denied',
  PERMISSION_UNBAN_REQUIRED: 'room_permission_denied',
  PERMISSION_GLOBAL_BAN_REQUIRED: 'room_permission_denied',
  PERMISSION_MIC_CONTROL_REQUIRED: 'room_permission_denied',
  ...TEMPORARY,
};

/** Messages for unknown codes that contain one of these parts. */
const HINTS: MessagesByCode = {
  MUTED: 'refused_muted',
  PERMISSION: 'room_permission_denied',
  NOT_ALLOWED: 'room_permission_denied',
  NOT_FOUND: 'refused_gone',
  EXPIRED: 'refused_gone',
  NOT_ACTIVE: 'refused_gone',
  TAKEN: 'refused_taken',
  EXISTS: 'refused_taken',
  FULL: 'refused_full',
  BAD_: 'invalid_input',
  INVALID: 'invalid_input',
  _MISSING: 'invalid_input',
  _EMPTY: 'invalid_input',
  _REQUIRED: 'invalid_input',
};

/** Matches error codes, as opposed to readable messages. */
const CODE_PATTERN = /^([A-Za-z]*[\d_]\w*|[A-Z]{3,})$/;

/** Returns "" for meaningless values, such as the string "null". */
function meaningfulText(value: unknown): string {
  const text = displayTextOf(value);
  return isUsable(text) ? text : '';
}

/**
 * The code of an error reply, "" if there is none. Numeric codes are skipped, since they only repeat
 * the HTTP status.
 */
export function refusalCode({ details, code, error }: JsonObject): string {
  const codes = [objectOf(details).code, code, objectOf(error).code].map(meaningfulText);
  const codesAndTexts = [
    ...codes,
    CODE_PATTERN.test(meaningfulText(error)) ? meaningfulText(error) : '',
  ];
  return (codesAndTexts.find((text) => /\D/.test(text)) ?? '').toUpperCase();
}

/**
 * Codes about the user or their message, including unknown ones: a retry won't help. Matches whole
 * words only, since codes such as ECONNREFUSED mean a failure of the server itself.
 */
const FINAL_CODE =
  /(?<![A-Z])(BAN(NED|D)?|BLOCK(ED)?|KICK(ED)?|REMOVED|REJECT(ED)?|REPLACED|REFUSED|NOT_ALLOWED|MUTED|TOO_LONG|EMPTY)(?![A-Z])/;

/** Codes from a server that has just started, and doesn't know the session or the room yet. */
const NOT_READY = [
  'NOT_AUTHENTICATED',
  'SESSION_EXPIRED',
  'INVALID_STATE',
  'NOT_IN_ROOM',
  'ROOM_NOT_FOUND',
  'ROOM_DISABLED',
];

/**
 * Whether the code can mean that the server has just started. It does mean that if the user was already
 * in the room, even if the server's message sounds final.
 */
export function isServerNotReady(code: string): boolean {
  return NOT_READY.includes(code);
}

/** Whether the server only asks the client to slow down. */
export function isRateLimited(code: string): boolean {
  return Object.entries(TEMPORARY).some(
    ([one, message]) => message === 'refused_too_fast' && code.includes(one),
  );
}

/** After these codes, the same request may succeed a moment later, even if the app has a message for them. */
const TRANSIENT = new Set([
  ...NOT_READY,
  ...Object.keys(TEMPORARY),
  'USER_NOT_FOUND',
  'SERVER_ERROR',
]);

/**
 * Whether a rejection with this code may be temporary. Includes codes that can also be permanent: a server
 * that has just started reports rooms as missing, too.
 */
export function isTransient(code: string): boolean {
  return TRANSIENT.has(code);
}

/** Whether the same request may succeed later. It won't if the code says what is wrong with the request. */
export function isRetryable(code: string): boolean {
  return isTransient(code) || !(FINAL_CODE.test(code.toUpperCase()) || messageForCode({ code }));
}

/** Whether the reply contains a readable reason, which can be shown even if its code is unknown. */
export function hasServerMessage(reply: JsonObject): boolean {
  return (serverMessageIn(reply) ?? translationNamedIn(reply)) !== undefined;
}

/** Whether the reply contains a reason, even if only as a code. */
export function hasReason(reply: JsonObject | null): reply is JsonObject {
  return codesAndTextsIn(reply ?? {}).length > 0;
}

/**
 * Whether a reply reveals the result of the request. From status 500 on, it may come from a failing
 * server or a proxy, so it must have an error code. Codes for timeouts never reveal the result.
 */
export function isConclusive(reply: JsonObject): boolean {
  const code = refusalCode(reply);
  if (code.includes('TIMEOUT')) return false;
  return integerOf(reply.statusCode) < 500 ? !('raw' in reply) : code !== '';
}

/**
 * Returns the message that explains a rejection to the user: the app's message for the error code,
 * otherwise the server's own one. If both are missing, unknown codes are searched for known parts.
 */
export function refusalText(
  reply: JsonObject,
  {
    byCode = {},
    fallback = 'refused',
    isPaid = false,
    ignoresHints = isPaid,
  }: RefusalMessages = {},
) {
  const codesAndTexts = codesAndTextsIn(reply);
  return (
    messageForCode(reply, byCode) ??
    serverMessageIn(reply) ??
    translationNamedIn(reply) ??
    messageFor(codesAndTexts, byCode, containsText) ??
    messageFor(codesAndTexts, ignoresHints ? MESSAGES : { ...MESSAGES, ...HINTS }, containsText) ??
    tr(fallback)
  );
}

/** HTTP statuses that mean a definite rejection, whatever code the reply has. */
const REFUSAL_STATUSES = [400, 401, 402, 403, 404, 422];

/**
 * Whether the reply proves that nothing was done. Replies from a failing server don't, since it may not
 * know.
 */
export function isDefiniteRefusal(reply: JsonObject, messages?: MessagesByCode): boolean {
  const status = integerOf(reply.statusCode);
  const isInTrouble =
    messageFor(codesAndTextsIn(reply), TEMPORARY) !== undefined ||
    (status >= 500 && refusalCode(reply).endsWith('_FAILED'));
  return (
    REFUSAL_STATUSES.includes(status) ||
    (!isInTrouble && messageForCode(reply, messages) !== undefined)
  );
}

/** The message for the reply's code, if the app knows the code. */
function messageForCode(reply: JsonObject, messages: MessagesByCode = {}): string | undefined {
  const codesAndTexts = codesAndTextsIn(reply);
  return (
    messageFor(codesAndTexts, messages) ??
    messageNamedAfter(refusalCode(reply)) ??
    messageFor(codesAndTexts, MESSAGES)
  );
}

/** The codes and messages in a reply, most specific first. */
function codesAndTextsIn(reply: JsonObject): readonly string[] {
  const { code, error, message, msg, reason } = reply;
  return [refusalCode(reply), ...[code, error, message, msg, reason].map(textOf)]
    .filter(isUsable)
    .map((text) => (CODE_PATTERN.test(text) ? text.toUpperCase() : text));
}

const containsWord = (text: string, code: string) => text.split(/\W+/).includes(code);
const containsText = (text: string, code: string) => text.includes(code);

function messageFor(
  codesAndTexts: readonly string[],
  messages: MessagesByCode,
  contains = containsWord,
): string | undefined {
  const codes = Object.keys(messages);
  const code = codesAndTexts.flatMap((text) => codes.find((one) => contains(text, one)) ?? [])[0];
  return code && tr(messages[code]!);
}

/** Many translations are named after an error code. */
function messageNamedAfter(code: string): string | undefined {
  const key = `err_${code.toLowerCase()}`;
  return isKey(key) ? tr(key) : undefined;
}

/** The server's own message, if it has sent more than codes. */
export function serverMessageIn(reply: JsonObject): string | undefined {
  const code = refusalCode(reply);
  return textsIn(reply).find((text) => !CODE_PATTERN.test(text) && text.toUpperCase() !== code);
}

/** Servers may send the key of one of the app's translations instead of a message. */
function translationNamedIn(reply: JsonObject): string | undefined {
  const named = textsIn(reply).filter((text) => /^[a-z]+_\w+$/.test(text));
  return named.map(translate).find((text, index) => text !== named[index]);
}

function textsIn({ error, message, msg, reason }: JsonObject): readonly string[] {
  return [objectOf(error).message, message, msg, error, reason].map(meaningfulText).filter(Boolean);
}
