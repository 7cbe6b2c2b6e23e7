import { OperationFailure } from '../remote/failures';
import { integerOrNull, type JsonObject, textOf } from '../text/lenient_json';

/*
 * The layout of a packet; numbers are big-endian:
 *    0  "KQ", version, kind
 *    4  session id, 16 bytes
 *   20  packet number
 *   24  flags
 *   25  tag: the first bytes of an HMAC-SHA256 of the header and the samples
 *       samples: 16-bit little-endian, 8000 per second; none in a probe
 */
const HEADER_BYTES = 25;
const MAGIC = [0x4b, 0x51];
const VERSION = 2;
const KIND_VOICE = 1;
const CONTROL_FLAG = 1;

/** The key and session id with which a session's packets are signed. */
export interface VoiceKeys {
  readonly key: Uint8Array<ArrayBuffer>;
  readonly sessionId: Uint8Array<ArrayBuffer>;
  readonly tagBytes: number;
}

/** Reads the voice keys from the server's reply to the authentication request. */
export function readVoiceKeys({ udpKeyHex, sidBinHex, tagBytes }: JsonObject): VoiceKeys {
  const key = bytesFromHex(udpKeyHex);
  if (key.length < 16) throw new OperationFailure('Bad V2 udpKeyHex length');
  const sessionId = bytesFromHex(sidBinHex);
  if (sessionId.length !== 16) throw new OperationFailure('Bad V2 sidBinHex length');
  return { key, sessionId, tagBytes: Math.min(Math.max(integerOrNull(tagBytes) ?? 8, 4), 16) };
}

function bytesFromHex(hex: unknown): Uint8Array<ArrayBuffer> {
  const digits = textOf(hex).replace(/[^0-9a-f]/gi, '');
  return Uint8Array.from(digits.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));
}

interface VoicePacket {
  readonly isControl: boolean;
  /** Whether the packet is signed with this session's key. */
  readonly isGenuine: boolean;
  readonly samples: Uint8Array<ArrayBuffer>;
}

/** Writes and reads the packets of one session. */
export class VoicePackets {
  /** The last packet number used. The relay accepts each number only once. */
  private lastNumber = 0;

  private constructor(
    private readonly keys: VoiceKeys,
    private readonly signingKey: CryptoKey,
  ) {}

  static async create(keys: VoiceKeys): Promise<VoicePackets> {
    const algorithm = { name: 'HMAC', hash: 'SHA-256' };
    const key = await crypto.subtle.importKey('raw', keys.key, algorithm, false, ['sign']);
    return new VoicePackets(keys, key);
  }

  /** Creates a packet. Without samples, it is a probe, which keeps the connection to the relay open. */
  async write(samples: Uint8Array): Promise<Uint8Array> {
    const packet = new Uint8Array(this.samplesOffset + samples.length);
    packet.set([...MAGIC, VERSION, KIND_VOICE]);
    packet.set(this.keys.sessionId, 4);
    new DataView(packet.buffer).setUint32(20, ++this.lastNumber);
    packet[24] = samples.length ? 0 : CONTROL_FLAG;
    packet.set(samples, this.samplesOffset);
    packet.set(await this.computeTag(packet), HEADER_BYTES);
    return packet;
  }

  /** Whether the packet is only the answer to a probe. */
  isControl(packet: Uint8Array): boolean {
    return packet.length <= this.samplesOffset || (packet[24]! & CONTROL_FLAG) !== 0;
  }

  /** Parses a packet. Resolves with null if it isn't a voice packet. */
  async read(packet: Uint8Array): Promise<VoicePacket | null> {
    const { samplesOffset } = this;
    const magic = [...MAGIC, VERSION, KIND_VOICE];
    if (packet.length < samplesOffset || magic.some((byte, i) => packet[i] !== byte)) return null;
    const tag = await this.computeTag(packet);
    // Compare all bytes in any case, because the time taken must not reveal how many are correct.
    const difference = tag.reduce((sum, byte, i) => sum | (byte ^ packet[HEADER_BYTES + i]!), 0);
    return {
      isControl: this.isControl(packet),
      isGenuine: difference === 0,
      samples: new Uint8Array(packet.subarray(samplesOffset)),
    };
  }

  private get samplesOffset(): number {
    return HEADER_BYTES + this.keys.tagBytes;
  }

  private async computeTag(packet: Uint8Array): Promise<Uint8Array> {
    const { tagBytes } = this.keys;
    const signed = new Uint8Array(packet.length - tagBytes);
    signed.set(packet.subarray(0, HEADER_BYTES));
    signed.set(packet.subarray(HEADER_BYTES + tagBytes), HEADER_BYTES);
    const digest = await crypto.subtle.sign('HMAC', this.signingKey, signed);
    return new Uint8Array(digest, 0, tagBytes);
  }
}
