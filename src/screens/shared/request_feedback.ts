import { useEffect, useRef } from 'react';
import { tr } from '../../i18n/translations';
import { failureText, type Outcome } from '../../remote/outcome';
import { isSameRequest } from '../../session/idempotency_keys';
import { reachableSession } from '../../session/room_session';
import type { JsonObject } from '../../text/lenient_json';
import { pendingTasks } from '../../ui/pending_tasks';
import type { FormError } from '../../ui/request_form';
import { showFailure, showNotice } from '../../ui/snack_bars';

interface RequestWithFeedback {
  /** Identifies the request. While it is in progress, further requests with the same value are ignored. */
  readonly task: unknown;
  readonly title: string;
  /** The notice shown on success; omitted if the user can see the result anyway. */
  readonly successText?: string;
  readonly request: () => Promise<Outcome>;
}

/** For requests without a form: sends the request, and shows the user whether it succeeded. */
export function runWithFeedback({
  task,
  title,
  successText,
  request,
}: RequestWithFeedback): Promise<void> {
  return pendingTasks.run(task, async () => {
    const outcome = await request();
    if (outcome.status !== 'done') showFailure(title, failureText(outcome));
    else if (successText) showNotice(title, successText);
  });
}

/**
 * For payment forms: creates the error text for a payment that may have gone through. If the user
 * then selects something else, `otherPurchaseText` is shown instead, since they would have to pay
 * for that as well.
 */
export function useUnconfirmedPaymentText(
  purchase: JsonObject,
  otherPurchaseText = tr('paid_besides'),
): (text: string) => FormError {
  const currentPurchase = useRef<JsonObject>(null);
  currentPurchase.current = purchase;
  // A closed form no longer has a selection, so its error text refers to the purchase that was sent.
  useEffect(
    () => () => {
      currentPurchase.current = null;
    },
    [],
  );
  return (text) => () =>
    isSameRequest(currentPurchase.current ?? purchase, purchase) ? text : otherPurchaseText;
}

/**
 * Handles the outcome of a form's request: shows a notice on success, otherwise returns the error
 * text for the form.
 */
export function showFormOutcome(
  outcome: Outcome,
  title: string,
  successText: string,
): FormError | undefined {
  if (outcome.status === 'notConnected') {
    return () => (reachableSession() ? '' : failureText(outcome));
  }
  if (outcome.status !== 'done') return failureText(outcome);
  showNotice(title, successText);
  return undefined;
}
