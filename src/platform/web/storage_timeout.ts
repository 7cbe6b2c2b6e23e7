import { withTimeout } from './with_timeout';

const TIMEOUT_MS = 10_000;
const UNRESPONSIVE_TIMEOUT_MS = 1000;

/** Whether a storage request has timed out and none has been answered since. */
let isUnresponsive = false;

/**
 * Limits the time for a storage request. Phones may leave such requests unanswered: after one long
 * wait, the next ones time out sooner.
 */
export async function withStorageTimeout<T>(
  request: Promise<T>,
  timeoutMs = TIMEOUT_MS,
): Promise<T> {
  let isPending = true;
  const markAnswered = () => {
    isPending = false;
    isUnresponsive = false;
  };
  request.then(markAnswered, markAnswered);
  try {
    return await withTimeout(isUnresponsive ? UNRESPONSIVE_TIMEOUT_MS : timeoutMs, request);
  } finally {
    isUnresponsive ||= isPending;
  }
}
