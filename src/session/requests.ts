import { sleep } from '../platform/clock';
import { platform } from '../platform/platform';
import type { Envelope } from '../remote/envelope';
import { isRefusal } from '../remote/failures';
import { type Outcome, refusedBy, retryPolicy } from '../remote/outcome';
import { isTransient, type RefusalMessages } from '../remote/refusal';
import type { Transport } from '../remote/transport';
import {
  connectedSession,
  currentSession,
  type RoomSession,
  reachableSession,
} from './room_session';

/** The longest pause in which a server gets ready. */
const MAX_READY_DELAY_MS = 4000;

export type Request = (transport: Transport) => Promise<Envelope>;

/**
 * Asks the server over the current connection; nothing is sent while the phone has no network, since it
 * would arrive after the user was told that it hasn't. Never fails: every failure is an outcome. `currentHold` are
 * the words in which a refusal of this is told.
 */
export function ask(request: Request, messages?: RefusalMessages): Promise<Outcome> {
  return send(reachableSession(), request, messages);
}

/** For what the server should hear, if late: that something is over. True once it has. */
export async function notifyServer(request: Request): Promise<boolean> {
  return (await send(connectedSession(), request)).status === 'done';
}

async function send(
  session: RoomSession | null,
  request: Request,
  messages?: RefusalMessages,
): Promise<Outcome> {
  if (!session) return { status: 'notConnected' };
  try {
    const reply = await request(session.transport);
    const data = reply.data ?? {};
    return isRefusal(reply) ? refusedBy(data, messages) : { status: 'done', reply: data };
  } catch {
    return { status: 'unanswered' };
  }
}

/** Repeats a request over this connection, more seldom each time, while its outcome is worth it. */
async function repeat(
  request: () => Promise<Outcome>,
  shouldRepeat: (outcome: Outcome, pause: number) => boolean,
): Promise<Outcome> {
  const session = currentSession();
  for (let pause = 500; ; pause *= 2) {
    const outcome = await request();
    if (!shouldRepeat(outcome, pause)) return outcome;
    await sleep(platform.clock, pause);
    if (!session?.isCurrent) return outcome;
  }
}

/**
 * What a new connection needs is asked for again while the server refuses it only because it has just been
 * started, or has too much to do.
 */
export function untilReady(request: () => Promise<Outcome>): Promise<Outcome> {
  return repeat(
    request,
    (outcome, pause) =>
      outcome.status === 'refused' && isTransient(outcome.code) && pause <= MAX_READY_DELAY_MS,
  );
}

/**
 * Tells the server what it has to know, until it has heard or refuses it for good. Each time `say` puts it
 * as it is by then, null when there is nothing more to say. True once the server has heard.
 */
export async function untilHeard(nextRequest: () => Request | null): Promise<boolean> {
  const sendOnce = async (): Promise<Outcome> => {
    const request = nextRequest();
    return request ? send(connectedSession(), request) : { status: 'notConnected' };
  };
  const isRetryable = retryPolicy();
  const outcome = await repeat(
    sendOnce,
    (outcome) =>
      outcome.status === 'unanswered' || (outcome.status === 'refused' && isRetryable(outcome)),
  );
  return outcome.status === 'done';
}
