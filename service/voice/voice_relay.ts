import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { createSocket, type Socket } from 'node:dgram';
import type { Member } from '../rooms/member';
import type { Room } from '../rooms/room';
import { mix, VoiceMixer } from './voice_mixer';

const MAGIC = 'KQ';
const VERSION = 2;
const VOICE = 1;
const CONTROL_FLAG = 1;
const HEADER_BYTES = 25;
const TAG_BYTES = 8;
/** 16-bit samples, 8000 a second. */
export const BYTES_PER_MS = 16;
const MIN_SPEECH_BYTES = 10 * BYTES_PER_MS;
const MAX_SPEECH_BYTES = 120 * BYTES_PER_MS;
/** Speech that was delayed by a bad network may arrive all at once, but nobody can have spoken more than this. */
const MAX_BURST_MS = 2000;

/** One client's connection to the relay: its keys, and the address that its packets come from. */
export class VoiceClient {
  readonly key = randomBytes(32);
  readonly sid = randomBytes(16);
  member?: Member;
  bound = false;
  address?: { host: string; port: number };
  received = 0;
  sent = 0;
  private spokenUntil = 0;

  /** What the client needs to sign its packets. */
  describe(): object {
    return {
      udpKeyHex: this.key.toString('hex'),
      sidBinHex: this.sid.toString('hex'),
      tagBytes: TAG_BYTES,
    };
  }

  tag(header: Buffer, payload: Buffer): Buffer {
    const digest = createHmac('sha256', this.key).update(header).update(payload).digest();
    return digest.subarray(0, TAG_BYTES);
  }

  /** Whether the client can really have spoken this much by now. */
  accepts(speech: Buffer, now: number): boolean {
    const { length } = speech;
    if (length < MIN_SPEECH_BYTES || length > MAX_SPEECH_BYTES || length % 2 !== 0) return false;
    const spokenUntil = Math.max(this.spokenUntil, now) + length / BYTES_PER_MS;
    if (spokenUntil > now + MAX_BURST_MS) return false;
    this.spokenUntil = spokenUntil;
    return true;
  }

  pack(payload: Buffer, flags: number): Buffer {
    this.sent += 1;
    const header = Buffer.alloc(HEADER_BYTES);
    header.write(MAGIC, 'latin1');
    header[2] = VERSION;
    header[3] = VOICE;
    this.sid.copy(header, 4);
    header.writeUInt32BE(this.sent >>> 0, 20);
    header[24] = flags;
    return Buffer.concat([header, this.tag(header, payload), payload]);
  }
}

/**
 * Forwards speech between the members of a room. Each listener receives a
 * single stream with a mix of all other speakers.
 */
export class VoiceRelay {
  private readonly clients = new Map<string, VoiceClient>();
  private readonly mixers = new WeakMap<Room, VoiceMixer<Member>>();

  private constructor(private readonly socket: Socket) {
    socket.on('message', (packet, from) => this.receive(packet, from.address, from.port));
    // Sending to a disconnected client causes an error, which must not affect later packets.
    socket.on('error', () => {});
  }

  static async open(host: string, port: number): Promise<VoiceRelay> {
    const socket = createSocket(host.includes(':') ? 'udp6' : 'udp4');
    await new Promise<void>((resolve, reject) => {
      socket.once('error', reject);
      socket.bind(port, host, () => {
        socket.off('error', reject);
        resolve();
      });
    });
    return new VoiceRelay(socket);
  }

  get port(): number {
    return this.socket.address().port;
  }

  close(): Promise<void> {
    return new Promise((resolve) => this.socket.close(() => resolve()));
  }

  addClient(): VoiceClient {
    const client = new VoiceClient();
    this.clients.set(client.sid.toString('hex'), client);
    return client;
  }

  removeClient(client: VoiceClient): void {
    this.clients.delete(client.sid.toString('hex'));
  }

  /** How many members of a room can hear each other. */
  countEndpoints(room: Room): number {
    const inProcess = [...room.members.values()].filter((member) => member.hear).length;
    return inProcess + this.clientsIn(room).filter((client) => client.bound).length;
  }

  /** Forwards one frame of speech from a client or a simulated member, but only if they have the mic. */
  speak(speaker: Member, speech: Buffer): void {
    const room = speaker.room;
    if (!room || !isSpeaking(speaker)) return;
    for (const member of room.members.values()) {
      if (member !== speaker) member.hear?.(speaker, speech);
    }
    const mixer = this.mixers.get(room) ?? new VoiceMixer<Member>(isSpeaking);
    this.mixers.set(room, mixer);
    for (const moment of mixer.add(speaker, speech, Date.now())) this.deliver(room, moment);
  }

  private clientsIn(room: Room): VoiceClient[] {
    return [...this.clients.values()].filter((client) => client.member?.room === room);
  }

  private deliver(room: Room, moment: Map<Member, Buffer>): void {
    const fullMix = mix([...moment.values()]);
    for (const client of this.clientsIn(room)) {
      const isSpeaker = client.member && moment.has(client.member);
      const others = [...moment].filter(([speaker]) => speaker !== client.member);
      if (others.length)
        this.send(client, isSpeaker ? mix(others.map(([, heard]) => heard)) : fullMix, 0);
    }
  }

  private send(client: VoiceClient, payload: Buffer, flags: number): void {
    if (!client.address) return;
    this.socket.send(
      client.pack(payload, flags),
      client.address.port,
      client.address.host,
      () => {},
    );
  }

  private receive(packet: Buffer, host: string, port: number): void {
    if (packet.length < HEADER_BYTES + TAG_BYTES || packet.toString('latin1', 0, 2) !== MAGIC)
      return;
    if (packet[2] !== VERSION || packet[3] !== VOICE) return;
    const client = this.clients.get(packet.toString('hex', 4, 20));
    if (!client) return;
    const header = packet.subarray(0, HEADER_BYTES);
    const tag = packet.subarray(HEADER_BYTES, HEADER_BYTES + TAG_BYTES);
    const payload = packet.subarray(HEADER_BYTES + TAG_BYTES);
    if (!timingSafeEqual(tag, client.tag(header, payload))) return;
    // Rejects repeated packets. Otherwise somebody who has intercepted a packet could send it again, to
    // receive the stream at their own address.
    const sequence = packet.readUInt32BE(20);
    if (sequence <= client.received) return;
    client.received = sequence;
    client.address = { host, port };

    const isControl = payload.length === 0 || ((packet[24] ?? 0) & CONTROL_FLAG) !== 0;
    if (isControl) this.send(client, Buffer.alloc(0), CONTROL_FLAG);
    else if (client.member && client.accepts(payload, Date.now()))
      this.speak(client.member, payload);
  }
}

function isSpeaking(member: Member): boolean {
  return !member.micSelfMuted && (member.room?.mic.holds(member) ?? false);
}
