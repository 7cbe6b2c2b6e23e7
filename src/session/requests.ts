import { tr } from '../i18n/translations';
import { model } from '../model/model';
import type { Envelope } from '../remote/envelope';
import { isRefusal } from '../remote/failures';
import { type OwnWords, refusalCode, refusalWords } from '../remote/refusal';
import type { Transport } from '../remote/transport';
import type { Data } from '../text/lenient';
import { connectedSession } from './room_session';

/** What became of something that the user asked the server for. */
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

type Request = (transport: Transport) => Promise<Envelope>;

/** The outcome of what a server has refused. */
export function refusedBy(reply: Data, own?: OwnWords): Outcome {
  return { status: 'refused', code: refusalCode(reply), reason: refusalWords(reply, own) };
}

/** The outcome of what the app itself doesn't let through. */
export function refusedFor(reason: string): Outcome {
  return { status: 'refused', code: '', reason };
}

/**
 * Asks the server over the current connection. Never fails: every failure is an outcome. `own` are the
 * words in which a refusal of this is told.
 */
export async function ask(request: Request, own?: OwnWords): Promise<Outcome> {
  const session = connectedSession();
  if (!session) return { status: 'notConnected' };
  try {
    const reply = await request(session.transport);
    const data = reply.data ?? {};
    return isRefusal(reply) ? refusedBy(data, own) : { status: 'done', reply: data };
  } catch {
    return { status: 'unanswered' };
  }
}

/** As `ask`, for those who only want to know whether it was done. */
export async function isDone(request: Request): Promise<boolean> {
  return (await ask(request)).status === 'done';
}

/** Tells the room what the user has changed about themselves; false when it may not have heard. */
export function tellOwnState(action: string, value: string | boolean): Promise<boolean> {
  const { number: roomNo } = model.room;
  return isDone((transport) => transport.roomSelfState({ roomNo, action, value }));
}
