import { tr, translations } from '../../i18n/translations';
import { model } from '../../model/model';
import { controlPanel } from '../../remote/control_panel';
import { postForm } from '../../remote/form_api';
import { type Data, isMap, mapOf, wordsOf } from '../../text/lenient';
import { account } from '../account';
import { answerIn, isAccepted, refusalText } from '../replies';

// Each resolves with what went wrong, in words for the user, or with nothing when it is done.
type Outcome = Promise<string | undefined>;

export function isEmail(text: string): boolean {
  return /^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(text.trim());
}

export async function requestCode(email: string): Outcome {
  const reply = await ask('/auth/email/otp/request', { email, locale: translations.language });
  return isAccepted(reply) ? undefined : refusalText(reply);
}

/** Gives the way to sign in with the code that was sent to this address. */
export function codeSignIn(email: string): (code: string) => Outcome {
  // A code works only once: when the network fails after that, the next try goes on from here.
  let token = '';
  return async (code) => {
    if (!token) {
      const reply = await ask('/auth/email/otp/verify', { email, code });
      if (!isAccepted(reply)) return refusalText(reply);
      token = tokenOf(reply);
    }
    return signIn(token);
  };
}

/** Tries the older way of signing in where the newer one refuses. */
export async function passwordSignIn(email: string, password: string): Outcome {
  const reply = await ask('/auth/email/login', { email, password });
  if (isAccepted(reply)) return signIn(tokenOf(reply));
  return formSignIn('login.php', { email, password }, reply);
}

export async function register(name: string, email: string, password: string): Outcome {
  const reply = await ask('/auth/email/register', { username: name, email, password });
  // Without an answer the account may be there all the same.
  const isRefused = answerIn(reply) !== null && !isAccepted(reply);
  const login = isRefused ? null : await ask('/auth/email/login', { email, password });
  if (isAccepted(login)) return signIn(tokenOf(login));
  if (isAccepted(reply)) return refusalText(login);
  return formSignIn('register.php', { name, email, password }, reply);
}

async function signIn(token: string): Outcome {
  try {
    return token && (await account.signIn(token)) ? undefined : tr('account_session_invalid');
  } catch {
    return tr('account_no_answer');
  }
}

/** Signs in over the servers' older forms. A refusal is told as the newer way gave it, if it did. */
async function formSignIn(form: string, fields: Fields, refusal: Data | null): Outcome {
  const answer = await postForm(`auth/${form}`, { ...fields, ...device() }).catch(() => null);
  const reply = isMap(answer) ? answer : null;
  if (!isAccepted(reply)) return refusalText(refusal, reply);
  const { token } = reply;
  const user = { token, ...mapOf(reply.data), ...mapOf(reply.user) };
  return (await account.adopt(user)) ? undefined : tr('account_session_invalid');
}

type Fields = Readonly<Record<string, string>>;

/** Null when there was no answer. */
function ask(path: string, fields: Fields): Promise<Data | null> {
  return controlPanel.postPublicJson(path, { ...fields, ...device() }).catch(() => null);
}

function tokenOf(reply: Data): string {
  return wordsOf(reply.token) || wordsOf(mapOf(reply.data).token);
}

/** By these the servers know the device again. */
function device(): Fields {
  return {
    device_install_id: model.installId,
    device_trust_key: model.trustKey,
    device_reputation_key: model.reputationKey,
    device_trust_payload: model.trustPayload,
    ad_id: model.advertisingId,
    platform: 'android',
  };
}
