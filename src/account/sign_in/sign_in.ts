import { tr, translations } from '../../i18n/translations';
import { model } from '../../model/model';
import { controlPanel } from '../../remote/control_panel';
import { postForm } from '../../remote/form_api';
import {
  type Failure,
  failureText,
  type Outcome,
  outcomeOf,
  type ReplyRules,
} from '../../remote/outcome';
import { displayTextOf, type JsonObject, objectOf, pickDisplayText } from '../../text/lenient_json';
import { account } from '../account';

// The sign-in functions resolve with an error message for the user, or with undefined on success.

export function isEmail(text: string): boolean {
  return /^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(text.trim());
}

export function requestCode(email: string): Promise<Outcome> {
  return postSignIn('/auth/email/otp/request', { email, locale: translations.language });
}

/** Returns a function that signs in with the code sent to this address. */
export function createCodeSignIn(email: string): (code: string) => Promise<string | undefined> {
  // A code works only once: if the network fails afterwards, the next attempt continues with the token.
  let token = '';
  return async (code) => {
    if (!token) {
      const outcome = await postSignIn('/auth/email/otp/verify', { email, code });
      if (outcome.status !== 'done') return signInFailureText(outcome);
      token = tokenOf(outcome.reply);
    }
    return signInWithToken(token);
  };
}

/** Tries the older sign-in form if the newer API doesn't accept the login. */
export async function passwordSignIn(email: string, password: string): Promise<string | undefined> {
  const outcome = await postSignIn('/auth/email/login', { email, password });
  if (outcome.status === 'done') return signInWithToken(tokenOf(outcome.reply));
  return formSignIn('login.php', { email, password }, outcome);
}

export async function register(
  name: string,
  email: string,
  password: string,
): Promise<string | undefined> {
  const registration = await postSignIn('/auth/email/register', {
    username: name,
    email,
    password,
  });
  // If the reply to this or an earlier attempt was lost, the account may already exist.
  const mayExist =
    registration.status !== 'refused' || /^EMAIL_(EXISTS|TAKEN)$/.test(registration.code);
  const login = mayExist
    ? await postSignIn('/auth/email/login', { email, password })
    : registration;
  if (login.status === 'done') return signInWithToken(tokenOf(login.reply));
  if (registration.status === 'done') return signInFailureText(login);
  return formSignIn('register.php', { name, email, password }, registration);
}

/** Why the user isn't signed in. Trying again is harmless, whatever the server has done. */
export const signInFailureText = (failure: Failure): string =>
  failureText(failure, 'account_no_answer');

async function signInWithToken(token: string): Promise<string | undefined> {
  if (!token) return tr('account_session_invalid');
  const attempt = () => account.signIn(token).catch(() => null);
  // Only the user's data is missing: it is requested twice before the user has to start over.
  const isSignedIn = (await attempt()) || (await attempt());
  if (isSignedIn) return undefined;
  return tr(isSignedIn === null ? 'account_no_answer' : 'account_session_invalid');
}

/**
 * Signs in with the servers' older forms. If they fail, too, a refusal by the newer API is the one that
 * is shown.
 */
async function formSignIn(
  form: string,
  fields: Fields,
  failure: Failure,
): Promise<string | undefined> {
  const outcome = await outcomeOf(
    postForm(`auth/${form}`, { ...fields, ...deviceFields() }),
    SIGN_IN,
  );
  if (outcome.status !== 'done') {
    return signInFailureText(failure.status === 'refused' ? failure : outcome);
  }
  const { token, data, user } = outcome.reply;
  // Fields that the user's record lacks are next to it in the reply, or were typed by the user.
  const records = [user, data, { ...fields, token }].map(objectOf);
  const firstText = (...keys: string[]) =>
    records.map((record) => pickDisplayText(record, ...keys)).find(Boolean);
  const description = {
    ...objectOf(data),
    ...objectOf(user),
    id: firstText('id', 'user_id'),
    username: pickDisplayText(objectOf(user), 'name', 'nickname') || firstText('username', 'name'),
    email: firstText('email'),
    token: firstText('token'),
  };
  return (await account.signInAs(description)) ? undefined : tr('account_session_invalid');
}

type Fields = Readonly<Record<string, string>>;

function postSignIn(path: string, fields: Fields): Promise<Outcome> {
  return outcomeOf(controlPanel.postPublicJson(path, { ...fields, ...deviceFields() }), SIGN_IN);
}

const SIGN_IN: ReplyRules = {
  byCode: {
    WRONG_PASSWORD: 'invalid_credentials',
    INVALID_PASSWORD: 'invalid_credentials',
    EMAIL_TAKEN: 'email_already_exists',
    USERNAME_TAKEN: 'username_taken',
    USERNAME_EXISTS: 'username_taken',
  },
};

function tokenOf(reply: JsonObject): string {
  return displayTextOf(reply.token) || displayTextOf(objectOf(reply.data).token);
}

/** These fields let the servers recognize the device. */
function deviceFields(): Fields {
  return {
    device_install_id: model.installId,
    device_trust_key: model.trustKey,
    device_reputation_key: model.reputationKey,
    device_trust_payload: model.trustPayload,
    ad_id: model.advertisingId,
    platform: 'android',
  };
}
