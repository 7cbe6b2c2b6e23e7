/** An entry of the mic holders, as the server sent it. */
export type MicHolder = Readonly<Record<string, unknown>>;

/** The user's turn at the mic: it outlasts the connection. */
export type MicTurn = Readonly<{
  /** 1 to 4, 0 where there are no seats. */
  seat: number;
  /** They have a place in the queue, and don't speak yet. */
  isWaiting: boolean;
  /** When they last had it, in epoch milliseconds. */
  at: number;
}>;

/** An entry of the mic queue, as the server sent it. */
export type MicQueueEntry = Readonly<Record<string, unknown>>;
