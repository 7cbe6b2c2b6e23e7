import { model } from '../model/model';
import type { Envelope } from '../remote/envelope';
import { isRefusal } from '../remote/failures';
import { type Outcome, refusedBy } from '../remote/outcome';
import type { OwnWords } from '../remote/refusal';
import type { Transport } from '../remote/transport';
import { truthOf } from '../text/lenient';
import { Proofs } from './proofs';
import { connectedSession } from './room_session';

type Request = (transport: Transport) => Promise<Envelope>;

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
