import { tr } from '../i18n/translations';
import { model } from '../model/model';
import type { Envelope } from '../remote/envelope';
import { isRefusal } from '../remote/failures';
import { type OwnWords, refusalCode, refusalWords } from '../remote/refusal';
import type { Transport } from '../remote/transport';
import { type Data, truthOf } from '../text/lenient';
import { Proofs } from './proofs';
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

/** Everybody hears of what the user has changed about themselves, the user too. */
const ownStates = new Proofs();

const keyOf = (action: string, value: unknown) => `${action} ${truthOf(value)}`;

/** The room has told of such a change. */
export function hearOwnState(action: string, value: unknown): void {
  ownStates.prove(keyOf(action, value));
}

/** Changes something about the user for the room. */
export function changeOwnState(
  action: string,
  value: string | boolean,
  own?: OwnWords,
): Promise<Outcome> {
  const { number: roomNo } = model.room;
  return ask((transport) => {
    const reply = transport.roomSelfState({ roomNo, action, value });
    return ownStates.orReply(keyOf(action, value), reply);
  }, own);
}

/** As `changeOwnState`; false when the room may not have heard. */
export async function tellOwnState(action: string, value: string | boolean): Promise<boolean> {
  return (await changeOwnState(action, value)).status === 'done';
}
