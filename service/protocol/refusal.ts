/** Thrown where something is not allowed or not possible: the client gets an error with this code. */
export class Refusal extends Error {
  constructor(
    readonly code: string,
    readonly words?: string,
  ) {
    super(words ?? code);
  }
}
