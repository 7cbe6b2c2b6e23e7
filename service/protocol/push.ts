export function encodeFrame(envelope: object): Buffer {
  const payload = Buffer.from(JSON.stringify({ v: 2, ...envelope, ts: Date.now() }));
  const frame = Buffer.allocUnsafe(payload.length + 4);
  frame.writeUInt32BE(payload.length);
  payload.copy(frame, 4);
  return frame;
}

// Starts at the clock, so that no client that outlives a restart takes a new event for an old one.
let lastEventId = Date.now() * 1000;

/** A message to members that nobody asked for. However many receive it, it is encoded once. */
export class Push {
  private encoded?: Buffer;
  readonly data: Record<string, unknown>;

  constructor(
    readonly op: string,
    data: object,
  ) {
    lastEventId += 1;
    this.data = { ...data, eventId: String(lastEventId) };
  }

  get frame(): Buffer {
    this.encoded ??= encodeFrame({ op: this.op, data: this.data });
    return this.encoded;
  }
}
