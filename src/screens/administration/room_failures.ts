import { type TranslationKey, tr, withColon } from '../../i18n/translations';
import { type Failure, type Outcome, refusedFor } from '../../remote/outcome';

/**
 * The outcome of what was asked of the current room; what surely wasn't done tells its reason in the
 * words given.
 */
export async function failingWith(
  request: Promise<Outcome>,
  words: (failure: Failure) => string,
): Promise<Outcome> {
  const outcome = await request;
  const mayBeDone = outcome.status === 'done' || outcome.status === 'unanswered';
  return mayBeDone ? outcome : refusedFor(words(outcome));
}

/** What was not done, and why if the server said so. */
export function notDone(key: TranslationKey): (failure: Failure) => string {
  return (failure) =>
    failure.status === 'refused' ? `${withColon(tr(key))} ${failure.reason}` : tr(key);
}
