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
  // A code works only once. If the network fails after it was accepted, the next attempt continues with
  // the token.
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

/** Signs in with a password. If the newer API doesn't accept the login, tries the older sign-in form. */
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

/**
 * Returns the message that explains why the sign-in failed. It doesn't warn against trying again,
 * because that is always harmless here.
 */
export const signInFailureText = (failure: Failure): string =>
  failureText(failure, 'account_no_answer');

async function signInWithToken(token: string): Promise<string | undefined> {
  if (!token) return tr('account_session_invalid');
  const attempt = () => account.signIn(token).catch(() => null);
  // Only the user's data is still missing, so try twice before the user has to start over.
  const isSignedIn = (await attempt()) || (await attempt());
  if (isSignedIn) return undefined;
  return tr(isSignedIn === null ? 'account_no_answer' : 'account_session_invalid');
}

/** Signs in with an older form. If this fails, too, the newer API's refusal is shown if there was one. */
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
  // If fields are missing in the user's record, take them from the rest of the reply, or from what the
  // user has typed.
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

/** The fields by which servers recognize the device. */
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
