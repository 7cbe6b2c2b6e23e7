import { withTimeout } from './with_timeout';

const LONGEST_MS = 10_000;
const LONGEST_IN_SILENCE_MS = 1000;

/** Whether the device has left a question open, and has answered none since. */
let isSilent = false;

/**
 * What the device's storage answers. Phones can leave questions to it open: one long wait is then enough
 * for all of them.
 */
export async function withStorageTimeout<T>(
  question: Promise<T>,
  longestMs = LONGEST_MS,
): Promise<T> {
  let isOpen = true;
  const hear = () => {
    isOpen = false;
    isSilent = false;
  };
  question.then(hear, hear);
  try {
    return await withTimeout(isSilent ? LONGEST_IN_SILENCE_MS : longestMs, question);
  } finally {
    isSilent ||= isOpen;
  }
}
