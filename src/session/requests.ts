import { sleep } from '../platform/clock';
import { platform } from '../platform/platform';
import type { Envelope } from '../remote/envelope';
import { isRefusal } from '../remote/failures';
import { failureFromReply, type Outcome, retryPolicy } from '../remote/outcome';
import { isTransient, type RefusalMessages } from '../remote/refusal';
import type { Transport } from '../remote/transport';
import {
  connectedSession,
  currentSession,
  type RoomSession,
  reachableSession,
} from './room_session';

/** The longest delay between retries while a server isn't ready. When it is exceeded, the retries stop. */
const MAX_READY_DELAY_MS = 4000;

export type Request = (transport: Transport) => Promise<Envelope>;

/**
 * Sends a request over the current connection. Nothing is sent while the connection may be lost, since the
 * request could arrive after the user was told that it had failed. Never rejects: every failure is an
 * outcome. `messages` explain a rejection to the user.
 */
export function sendRequest(request: Request, messages?: RefusalMessages): Promise<Outcome> {
  return send(reachableSession(), request, messages);
}

/**
 * Sends a request that is useful even if it arrives late, such as one that ends something. Resolves with
 * true if the server has accepted it.
 */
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
    return isRefusal(reply) ? failureFromReply(data, messages) : { status: 'done', reply: data };
  } catch {
    return { status: 'unanswered' };
  }
}

/** Repeats a request over the same connection with exponential backoff, while `shouldRepeat` returns true. */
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
 * Retries a request that has to be sent after each reconnect, while the server rejects it only because it
 * has just started or is overloaded. Gives up after five attempts.
 */
export function retryUntilReady(request: () => Promise<Outcome>): Promise<Outcome> {
  return repeat(
    request,
    (outcome, pause) =>
      outcome.status === 'refused' && isTransient(outcome.code) && pause <= MAX_READY_DELAY_MS,
  );
}

/**
 * Retries a request until the server accepts it or rejects it permanently. `nextRequest` is called for each
 * attempt, so that the current state is sent; it returns null to end the retries. Resolves with true if the
 * server has accepted the request.
 */
export async function retryUntilAccepted(nextRequest: () => Request | null): Promise<boolean> {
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
