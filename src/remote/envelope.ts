import { stringifyJson } from '../platform/bigint_json';
import { isJsonObject, type JsonObject, textOf } from '../text/lenient_json';

interface EnvelopeFields {
  readonly rid?: string | null;
  readonly sid?: string | null;
  readonly data?: JsonObject | null;
}

/** One message of the realtime protocol, in either direction. */
export class Envelope {
  /** The id of the request that this message sends or answers. */
  readonly rid: string | null;
  /** The session id of the authenticated connection. */
  readonly sid: string | null;
  readonly data: JsonObject | null;

  constructor(
    readonly op: string,
    { rid = null, sid = null, data = null }: EnvelopeFields = {},
  ) {
    this.rid = rid;
    this.sid = sid;
    this.data = data;
  }

  static fromJson(json: JsonObject): Envelope {
    return new Envelope(textOf(json.op), {
      rid: textOrNull(json.rid),
      sid: textOrNull(json.sid),
      data: isJsonObject(json.data) ? json.data : null,
    });
  }

  toString(): string {
    return stringifyJson({
      v: 2,
      op: this.op,
      ...(this.rid !== null && { rid: this.rid }),
      ...(this.sid !== null && { sid: this.sid }),
      ...(this.data !== null && { data: this.data }),
    });
  }
}

function textOrNull(value: unknown): string | null {
  return value === null || value === undefined ? null : textOf(value);
}
