import { type TranslationKey, tr, withColon } from '../../i18n/translations';
import { type Failure, localRefusal, type Outcome } from '../../remote/outcome';

/** Describes a failed request with the given text. An outcome that is unknown or successful stays as it is. */
export async function withFailureText(
  request: Promise<Outcome>,
  describe: (failure: Failure) => string,
): Promise<Outcome> {
  const outcome = await request;
  const mayBeDone = outcome.status === 'done' || outcome.status === 'unanswered';
  return mayBeDone ? outcome : localRefusal(describe(outcome));
}

/** Says what wasn't done, and why if the server gave a reason. */
export function failureDescriber(key: TranslationKey): (failure: Failure) => string {
  return (failure) =>
    failure.status === 'refused' ? `${withColon(tr(key))} ${failure.reason}` : tr(key);
}
