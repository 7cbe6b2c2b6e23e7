import { failureWords, type Outcome } from '../../../session/requests';
import { showFailure, showNotice } from '../../../ui/snack_bars';

/** Tells what became of a request that has no form of its own. */
export function tellOutcome(title: string, done: string, outcome: Outcome): void {
  if (outcome.status === 'done') showNotice(title, done);
  else showFailure(title, failureWords(outcome));
}

/** For a form: what went wrong, or nothing, and then a notice says that it is done. */
export function concluded(outcome: Outcome, title: string, done: string): string | undefined {
  if (outcome.status !== 'done') return failureWords(outcome);
  showNotice(title, done);
  return undefined;
}
