import { tr } from '../i18n/translations';
import type { Data } from '../text/lenient';
import { type OwnWords, refusalCode, refusalWords } from './refusal';

/** What became of something that the user asked a server for. */
export type Outcome =
  | { readonly status: 'done'; readonly reply: Data }
  /** With the reason in words for the user; `code` is the server's own, "" for none. */
  | { readonly status: 'refused'; readonly code: string; readonly reason: string }
  /** No answer came: the server may have done it or not. */
  | { readonly status: 'unanswered' }
  /** Nothing was sent. */
  | { readonly status: 'notConnected' };

/** Why something was not done, in words for the user. */
export function failureWords(outcome: Exclude<Outcome, { status: 'done' }>): string {
  switch (outcome.status) {
    case 'refused':
      return outcome.reason;
    case 'unanswered':
      return tr('request_unanswered');
    case 'notConnected':
      return tr('message_not_connected');
  }
}

/** The outcome of what a server has refused. */
export function refusedBy(reply: Data, own?: OwnWords): Outcome {
  return { status: 'refused', code: refusalCode(reply), reason: refusalWords(reply, own) };
}

/** The outcome of what the app itself doesn't let through. */
export function refusedFor(reason: string): Outcome {
  return { status: 'refused', code: '', reason };
}
