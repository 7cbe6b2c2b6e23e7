import { type Data, integerOrNull, isMap, textOf } from '../text/lenient';

interface EnvelopeFields {
  readonly rid?: string | null;
  readonly sid?: string | null;
  readonly data?: Data | null;
  readonly ts?: number | null;
}

/** One message of the realtime protocol, in either direction. */
export class KestroV2Envelope {
  /** The request that this message makes or answers. */
  readonly rid: string | null;
  /** The session of the authenticated connection. */
  readonly sid: string | null;
  readonly data: Data | null;
  readonly ts: number | null;

  constructor(
    readonly op: string,
    { rid = null, sid = null, data = null, ts = null }: EnvelopeFields = {},
  ) {
    this.rid = rid;
    this.sid = sid;
    this.data = data;
    this.ts = ts;
  }

  static fromJson(json: Data): KestroV2Envelope {
    return new KestroV2Envelope(textOf(json.op), {
      rid: textOrNull(json.rid),
      sid: textOrNull(json.sid),
      data: isMap(json.data) ? json.data : null,
      ts: integerOrNull(json.ts),
    });
  }

  toJson(): Data {
    return {
      v: 2,
      op: this.op,
      ...(this.rid !== null && { rid: this.rid }),
      ...(this.sid !== null && { sid: this.sid }),
      ...(this.ts !== null && { ts: this.ts }),
      ...(this.data !== null && { data: this.data }),
    };
  }

  toString(): string {
    return JSON.stringify(this.toJson());
  }
}

function textOrNull(value: unknown): string | null {
  return value === null || value === undefined ? null : textOf(value);
}
