import { useEffect, useRef } from 'react';
import { tr } from '../../i18n/translations';
import { failureWords, type Outcome } from '../../remote/outcome';
import { isSameQuestion } from '../../session/request_ids';
import { reachableSession } from '../../session/room_session';
import type { Data } from '../../text/lenient';
import type { Trouble } from '../../ui/request_form';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { underWay } from '../../ui/under_way';

interface Wish {
  /** What the wish is about: another one about the same must wait. */
  readonly about: unknown;
  readonly title: string;
  /** What the user is told once it is done; without it, they see it. */
  readonly done?: string;
  readonly request: () => Promise<Outcome>;
}

/** Asks the server for something that has no form of its own, and tells what became of it. */
export function carryOut({ about, title, done, request }: Wish): Promise<void> {
  return underWay.run(about, async () => {
    const outcome = await request();
    if (outcome.status !== 'done') showFailure(title, failureWords(outcome));
    else if (done) showNotice(title, done);
  });
}

/**
 * For a form that pays: what it says of a payment in doubt. That holds for what was sent; once the user has
 * chosen something else, they would pay that too.
 */
export function useDoubt(chosen: Data, ofOthers = tr('paid_besides')): (words: string) => Trouble {
  const latest = useRef<Data>(null);
  latest.current = chosen;
  // Whoever has closed the form chooses nothing any more.
  useEffect(
    () => () => {
      latest.current = null;
    },
    [],
  );
  return (words) => () => (isSameQuestion(latest.current ?? chosen, chosen) ? words : ofOthers);
}

/** For a form: what went wrong, or nothing, and then a notice says that it is done. */
export function concluded(outcome: Outcome, title: string, done: string): Trouble | undefined {
  if (outcome.status === 'notConnected') {
    return () => (reachableSession() ? '' : failureWords(outcome));
  }
  if (outcome.status !== 'done') return failureWords(outcome);
  showNotice(title, done);
  return undefined;
}
