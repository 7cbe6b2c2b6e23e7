import { tr, translations } from '../../i18n/translations';
import { model } from '../../model/model';
import { controlPanel } from '../../remote/control_panel';
import { postForm } from '../../remote/form_api';
import {
  type Failure,
  failureText,
  type Outcome,
  outcomeOf,
  type Reading,
} from '../../remote/outcome';
import { displayTextOf, type JsonObject, objectOf, pickDisplayText } from '../../text/lenient_json';
import { account } from '../account';

// Whatever signs in resolves with what went wrong, in words for the user, or with nothing.

export function isEmail(text: string): boolean {
  return /^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(text.trim());
}

export function requestCode(email: string): Promise<Outcome> {
  return postSignIn('/auth/email/otp/request', { email, locale: translations.language });
}

/** Gives the way to sign in with the code that was sent to this address. */
export function codeSignIn(email: string): (code: string) => Promise<string | undefined> {
  // A code works only once: when the network fails after that, the next try goes on from here.
  let token = '';
  return async (code) => {
    if (!token) {
      const outcome = await postSignIn('/auth/email/otp/verify', { email, code });
      if (outcome.status !== 'done') return signInText(outcome);
      token = tokenOf(outcome.reply);
    }
    return signInWithToken(token);
  };
}

/** Tries the older way of signing in where the newer one refuses. */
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
  // Without an answer, to this or to an earlier try, the account may be there all the same.
  const mayExist =
    registration.status !== 'refused' || /^EMAIL_(EXISTS|TAKEN)$/.test(registration.code);
  const login = mayExist
    ? await postSignIn('/auth/email/login', { email, password })
    : registration;
  if (login.status === 'done') return signInWithToken(tokenOf(login.reply));
  if (registration.status === 'done') return signInText(login);
  return formSignIn('register.php', { name, email, password }, registration);
}

/** Why the user is not signed in. To try again does no harm, whatever the server has done. */
export const signInText = (failure: Failure): string => failureText(failure, 'account_no_answer');

async function signInWithToken(token: string): Promise<string | undefined> {
  if (!token) return tr('account_session_invalid');
  const attempt = () => account.signIn(token).catch(() => null);
  // All is done but to hear who it is: that is asked twice before the user begins anew.
  const isSignedIn = (await attempt()) || (await attempt());
  if (isSignedIn) return undefined;
  return tr(isSignedIn === null ? 'account_no_answer' : 'account_session_invalid');
}

/** Signs in over the servers' older forms. A refusal is told as the newer way gave it, if it did. */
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
    return signInText(failure.status === 'refused' ? failure : outcome);
  }
  const { token, data, user } = outcome.reply;
  // What the user's record leaves out stands around it, or was typed.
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
  return (await account.adopt(description)) ? undefined : tr('account_session_invalid');
}

type Fields = Readonly<Record<string, string>>;

function postSignIn(path: string, fields: Fields): Promise<Outcome> {
  return outcomeOf(controlPanel.postPublicJson(path, { ...fields, ...deviceFields() }), SIGN_IN);
}

const SIGN_IN: Reading = {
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

/** By these the servers know the device again. */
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
