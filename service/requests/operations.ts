/*
 * Turns one decoded request into one reply frame. The request's op picks a handler from a table
 * merged out of the group files, where a later group would replace an earlier one's handler of the
 * same name. run returns a reply or throws, and handleRequest turns either outcome into a frame,
 * so a handler reports an error by throwing a Refusal.
 */
import type { Request } from '../protocol/connection';
import { encodeFrame } from '../protocol/push';
import { Refusal } from '../protocol/refusal';
import { refusalText } from '../protocol/refusal_text';
import { administration } from './administration';
import { authentication } from './authentication';
import { type Caller, type Operations, Reply } from './caller';
import { calls } from './calls';
import { cameras } from './cameras';
import { chat } from './chat';
import { door } from './door';
import { entry } from './entry';
import { games } from './games';
import { gifts } from './gifts';
import { members } from './members';
import { mic } from './mic';
import { moderation } from './moderation';
import { ownState } from './own_state';
import { privateChat } from './private_chat';
import { settings } from './settings';
import { signals } from './signals';
import { store } from './store';

/**
 * All requests that clients can send. To add a group, put it into a new file and list it here. A request that
 * other users notice must check `state/rate_limits` first.
 */
const operations: Operations = {
  ...authentication,
  ...entry,
  ...door,
  ...members,
  ...gifts,
  ...ownState,
  ...settings,
  ...chat,
  ...privateChat,
  ...mic,
  ...cameras,
  ...calls,
  ...signals,
  ...moderation,
  ...administration,
  ...games,
  ...store,
};

function run(caller: Caller, request: Request | null): Reply {
  if (!request) throw new Refusal('BAD_MESSAGE', 'The message is not a JSON object');
  // Object.hasOwn keeps names that plain objects inherit, such as "toString", from being taken for
  // operations.
  const operation = Object.hasOwn(operations, request.op) ? operations[request.op] : undefined;
  if (!operation) throw new Refusal('UNKNOWN_OPERATION', `Unknown operation ${request.op}`);
  const result = operation(caller, request.data);
  // A plain result of { id: 5 } for DM_SEND becomes DM_SEND_OK with { ok: true, id: 5 }; a Reply
  // keeps its own op and gets no ok added.
  return result instanceof Reply ? result : new Reply(`${request.op}_OK`, { ok: true, ...result });
}

/** Returns a frame with the reply to a request, which may be an error. */
export function handleRequest(
  caller: Caller,
  request: Request | null,
  log: (line: string) => void,
): Buffer {
  const envelope = (op: string, data: object) =>
    encodeFrame({ op, rid: request?.rid ?? undefined, sid: caller.session.id, data });
  try {
    const { op, data } = run(caller, request);
    return envelope(op, data);
  } catch (error) {
    if (error instanceof Refusal) {
      // A Refusal's own text wins over the general one, and the bare code stands in if there is
      // neither.
      const { code, text = refusalText(code, caller.session.locale) } = error;
      return envelope('ERR', { code, message: text ?? code });
    }
    // Anything but a Refusal is unexpected: the log gets the stack, the client only a general
    // code.
    log(`${request?.op} failed: ${error instanceof Error ? error.stack : error}`);
    const code = 'SERVER_ERROR';
    return envelope('ERR', { code, message: refusalText(code, caller.session.locale) });
  }
}
