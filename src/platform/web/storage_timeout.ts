import { withTimeout } from './with_timeout';

const TIMEOUT_MS = 10_000;
const UNRESPONSIVE_TIMEOUT_MS = 1000;

/** Whether a storage request has timed out and no request has completed since. */
let isUnresponsive = false;

/**
 * Limits how long a storage request may take. On some phones such requests never complete, so after one
 * long wait the next requests time out sooner.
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
