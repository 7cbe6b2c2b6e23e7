/** An entry of the mic holders, as the server sent it. */
export type MicHolder = Readonly<Record<string, unknown>>;

/** An entry of the mic queue, as the server sent it. */
export type MicQueueEntry = Readonly<Record<string, unknown>>;
