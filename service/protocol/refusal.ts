import type { RefusalCode } from './refusal_text';

/** Thrown if a request is not allowed or not possible. The client receives an error reply with this code. */
export class Refusal extends Error {
  constructor(
    readonly code: RefusalCode,
    readonly text?: string,
  ) {
    super(text ?? code);
  }
}

/**
 * Calls `run` and ignores a `Refusal`. For simulated members, whose actions run in timers: no client waits
 * for the error, which must not stop the service.
 */
export function ignoreRefusal(run: () => void): void {
  try {
    run();
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
  }
}
