/*
 * Turns a client's request into the frame that answers it. The families of operations are merged
 * into one table, in which `run` finds the handler by the request's `op`. `answer` encodes the
 * result, or the error that was thrown on the way, so callers get a frame in either case.
 */
import { authentication } from './authentication';
import { chat } from './chat';
import { doorkeeping } from './door';
import { entry } from './entry';
import { microphone } from './mic';
import { moderation } from './moderation';
import { privateChat } from './private_messages';
import { refusalWords } from './refusal_words';
import { type Caller, type Operations, Refusal, Reply } from './requests';
import { settings } from './room_settings';
import { selfState } from './self_state';
import { encodeFrame, type Request } from './wire';

/** Everything a client can ask for. A new family of requests is a new file and a line here. */
const operations: Operations = {
  ...authentication,
  ...entry,
  ...selfState,
  ...settings,
  ...doorkeeping,
  ...chat,
  ...privateChat,
  ...microphone,
  ...moderation,
};

function run(caller: Caller, request: Request | null): Reply {
  if (!request) throw new Refusal('BAD_MESSAGE', 'The message is not a JSON object');
  // Ignores inherited names, so an `op` such as 'toString' is refused as unknown.
  const operation = Object.hasOwn(operations, request.op) ? operations[request.op] : undefined;
  if (!operation) throw new Refusal('UNKNOWN_OPERATION', `Unknown operation ${request.op}`);
  const result = operation(caller, request.data);
  // A plain result of CHAT_X would go out as CHAT_X_OK. Handlers return a `Reply` to choose the
  // name themselves.
  return result instanceof Reply ? result : new Reply(`${request.op}_OK`, { ok: true, ...result });
}

/** The frame that answers a request. Whatever goes wrong, only the one who asked hears of it. */
export function answer(
  caller: Caller,
  request: Request | null,
  log: (line: string) => void,
): Buffer {
  // Repeats the request's `rid`, by which the client can match the answer.
  const envelope = (op: string, data: object) =>
    encodeFrame({ op, rid: request?.rid ?? undefined, sid: caller.session.id, data });
  try {
    const { op, data } = run(caller, request);
    return envelope(op, data);
  } catch (error) {
    if (error instanceof Refusal) {
      // The refusal's own words win, then those for the session's language, and finally the bare
      // code.
      const { code, words = refusalWords(code, caller.session.locale) } = error;
      return envelope('ERR', { code, message: words ?? code });
    }
    log(`${request?.op} failed: ${error instanceof Error ? error.stack : error}`);
    return envelope('ERR', { code: 'SERVER_ERROR', message: 'The service could not do that' });
  }
}
