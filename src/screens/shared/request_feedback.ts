import { useEffect, useRef } from 'react';
import { tr } from '../../i18n/translations';
import { failureText, type Outcome } from '../../remote/outcome';
import { isSameQuestion } from '../../session/idempotency_keys';
import { reachableSession } from '../../session/room_session';
import type { JsonObject } from '../../text/lenient_json';
import { pendingTasks } from '../../ui/pending_tasks';
import type { Trouble } from '../../ui/request_form';
import { showFailure, showNotice } from '../../ui/snack_bars';

interface RequestWithFeedback {
  /** What the wish is about: another one about the same must wait. */
  readonly about: unknown;
  readonly title: string;
  /** What the user is told once it is done; without it, they see it. */
  readonly done?: string;
  readonly request: () => Promise<Outcome>;
}

/** Asks the server for something that has no form of its own, and tells what became of it. */
export function runWithFeedback({
  about,
  title,
  done,
  request,
}: RequestWithFeedback): Promise<void> {
  return pendingTasks.run(about, async () => {
    const outcome = await request();
    if (outcome.status !== 'done') showFailure(title, failureText(outcome));
    else if (done) showNotice(title, done);
  });
}

/**
 * For a form that pays: what it says of a payment in doubt. That holds for what was sent; once the user has
 * chosen something else, they would pay that too.
 */
export function useDoubt(
  purchase: JsonObject,
  otherPurchaseText = tr('paid_besides'),
): (text: string) => Trouble {
  const currentPurchase = useRef<JsonObject>(null);
  currentPurchase.current = purchase;
  // Whoever has closed the form chooses nothing any more.
  useEffect(
    () => () => {
      currentPurchase.current = null;
    },
    [],
  );
  return (text) => () =>
    isSameQuestion(currentPurchase.current ?? purchase, purchase) ? text : otherPurchaseText;
}

/** For a form: what went wrong, or nothing, and then a notice says that it is done. */
export function concludeForm(outcome: Outcome, title: string, done: string): Trouble | undefined {
  if (outcome.status === 'notConnected') {
    return () => (reachableSession() ? '' : failureText(outcome));
  }
  if (outcome.status !== 'done') return failureText(outcome);
  showNotice(title, done);
  return undefined;
}
