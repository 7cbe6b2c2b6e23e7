import { integerOrNull, type JsonObject, objectOf, textOf } from '../text/lenient_json';

const SCOPES = ['call', 'room_mic', 'room_camera'] as const;
const KINDS = ['offer', 'answer', 'candidate', 'renegotiate', 'bye'] as const;
const MEDIA = ['audio', 'video', 'camera', 'screen'] as const;

/**
 * A signal that the devices of two members exchange through the server, to set up a peer-to-peer
 * connection.
 */
export interface PeerSignal {
  readonly scope: (typeof SCOPES)[number];
  /** "renegotiate" requests a new offer, "bye" hangs up. */
  readonly kind: (typeof KINDS)[number];
  readonly media: (typeof MEDIA)[number];
  readonly callId?: string;
  readonly roomNo?: string;
  readonly toNameId?: number;
  readonly sdp?: string;
  readonly candidate?: string;
  readonly sdpMid?: string;
  readonly sdpMLineIndex?: number;
  /** Mostly for logs. In a "bye", it contains the id of the camera request that has ended. */
  readonly payload?: JsonObject;
}

/** A received signal, with the sender's id as the server reports it. */
export type ReceivedSignal = PeerSignal & { readonly fromNameId: number };

function readOneOf<Value extends string>(value: unknown, known: readonly Value[]): Value {
  const text = textOf(value).toLowerCase();
  return known.find((one) => one === text) ?? known[0]!;
}

/** Missing or unknown fields default to an audio offer in a call. */
export function readPeerSignal(data: JsonObject): ReceivedSignal {
  const text = (key: string) => textOf(data[key]) || undefined;
  const lineIndex = integerOrNull(data.sdpMLineIndex) ?? -1;
  return {
    scope: readOneOf(data.scope, SCOPES),
    kind: readOneOf(data.kind, KINDS),
    media: readOneOf(data.media, MEDIA),
    callId: text('callId'),
    roomNo: text('roomNo'),
    fromNameId: Math.max(0, integerOrNull(data.fromNameId) ?? 0),
    sdp: text('sdp'),
    candidate: text('candidate'),
    sdpMid: text('sdpMid'),
    sdpMLineIndex: lineIndex < 0 ? undefined : lineIndex,
    payload: objectOf(data.payload),
  };
}
