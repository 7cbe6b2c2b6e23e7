export function encodeFrame(envelope: object): Buffer {
  const payload = Buffer.from(JSON.stringify({ v: 2, ...envelope, ts: Date.now() }));
  const frame = Buffer.allocUnsafe(payload.length + 4);
  frame.writeUInt32BE(payload.length);
  payload.copy(frame, 4);
  return frame;
}

// Seeded from the clock, so that ids keep rising over a restart: clients drop a repeated id as a duplicate.
let lastEventId = Date.now() * 1000;

/** A message that clients receive without a request. It is encoded only once, even for many receivers. */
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
