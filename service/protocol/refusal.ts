/** Thrown where something is not allowed or not possible: the client gets an error with this code. */
export class Refusal extends Error {
  constructor(
    readonly code: string,
    readonly words?: string,
  ) {
    super(words ?? code);
  }
}

/** For those who act in the rooms by timers: nobody hears that they were refused, and the service goes on. */
export function unlessRefused(run: () => void): void {
  try {
    run();
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
  }
}
