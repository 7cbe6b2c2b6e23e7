import { model } from '../model/model';
import { sleep } from '../platform/clock';
import { platform } from '../platform/platform';
import type { Envelope } from '../remote/envelope';
import { isRefusal } from '../remote/failures';
import { type Outcome, refusedBy } from '../remote/outcome';
import { isPassing, type OwnWords } from '../remote/refusal';
import type { Transport } from '../remote/transport';
import { truthOf } from '../text/lenient';
import { Proofs } from './proofs';
import {
  connectedSession,
  currentSession,
  type RoomSession,
  reachableSession,
} from './room_session';

export type Request = (transport: Transport) => Promise<Envelope>;

/**
 * Asks the server over the current connection; nothing is sent while the phone has no network, since it
 * would arrive after the user was told that it hasn't. Never fails: every failure is an outcome. `own` are
 * the words in which a refusal of this is told.
 */
export function ask(request: Request, own?: OwnWords): Promise<Outcome> {
  return send(reachableSession(), request, own);
}

/** For what the server should hear, if late: that something is over, or how the user is. True once it has. */
export async function tell(request: Request): Promise<boolean> {
  return (await send(connectedSession(), request)).status === 'done';
}

async function send(
  session: RoomSession | null,
  request: Request,
  own?: OwnWords,
): Promise<Outcome> {
  if (!session) return { status: 'notConnected' };
  try {
    const reply = await request(session.transport);
    const data = reply.data ?? {};
    return isRefusal(reply) ? refusedBy(data, own) : { status: 'done', reply: data };
  } catch {
    return { status: 'unanswered' };
  }
}

const AGAIN_MS = [500, 1000, 2000, 4000];

/**
 * What a new connection needs is asked for again while the server refuses it only because it has just been
 * started, or has too much to do.
 */
export async function untilReady(request: () => Promise<Outcome>): Promise<Outcome> {
  const session = currentSession();
  let outcome = await request();
  for (const pause of AGAIN_MS) {
    if (outcome.status !== 'refused' || !isPassing(outcome.code)) break;
    await sleep(platform.clock, pause);
    if (!session?.isCurrent) break;
    outcome = await request();
  }
  return outcome;
}

/** Everybody hears of what the user has changed about themselves, the user too. */
const ownStates = new Proofs();

const keyOf = (action: string, value: unknown) => `${action} ${truthOf(value)}`;

/** The room has told of such a change. */
export function hearOwnState(action: string, value: unknown): void {
  ownStates.prove(keyOf(action, value));
}

function ownStateRequest(action: string, value: string | boolean): Request {
  const { number: roomNo } = model.room;
  return (transport) => {
    const reply = transport.roomSelfState({ roomNo, action, value });
    return ownStates.orReply(keyOf(action, value), reply);
  };
}

/** Changes something about the user for the room, which may refuse it. */
export function changeOwnState(
  action: string,
  value: string | boolean,
  own?: OwnWords,
): Promise<Outcome> {
  return ask(ownStateRequest(action, value), own);
}

/** Lets the room know how the user is now; false when it may not have heard. */
export function tellOwnState(action: string, value: string | boolean): Promise<boolean> {
  return tell(ownStateRequest(action, value));
}
