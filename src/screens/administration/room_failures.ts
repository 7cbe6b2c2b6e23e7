import { type TranslationKey, tr, withColon } from '../../i18n/translations';
import { type Failure, localRefusal, type Outcome } from '../../remote/outcome';

/**
 * Replaces the error message if a request has failed. Successful requests and those without a reply keep their
 * outcome.
 */
export async function withFailureText(
  request: Promise<Outcome>,
  describe: (failure: Failure) => string,
): Promise<Outcome> {
  const outcome = await request;
  const mayBeDone = outcome.status === 'done' || outcome.status === 'unanswered';
  return mayBeDone ? outcome : localRefusal(describe(outcome));
}

/** Returns a function that says which action failed and, if the server gave a reason, why. */
export function failureDescriber(key: TranslationKey): (failure: Failure) => string {
  return (failure) =>
    failure.status === 'refused' ? `${withColon(tr(key))} ${failure.reason}` : tr(key);
}
