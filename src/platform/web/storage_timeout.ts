import { withTimeout } from './with_timeout';

const TIMEOUT_MS = 10_000;
const UNRESPONSIVE_TIMEOUT_MS = 1000;

/** Whether the device has left a question open, and has answered none since. */
let isUnresponsive = false;

/**
 * What the device's storage answers. Phones can leave questions to it open: one long wait is then enough
 * for all of them.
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
