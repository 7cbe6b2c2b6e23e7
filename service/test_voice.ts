/*
 * Acts as a voice client over a real UDP socket. It signs packets with the key and sid that the
 * TestClient holds, sends them to the relay, and keeps what comes back in one growing list if the
 * tag is right. The waiting functions poll that list.
 */
import { createHmac } from 'node:crypto';
import { createSocket } from 'node:dgram';
import type { RunningService } from './service';
import type { TestClient } from './test_client';

const TIMEOUT_MS = 30_000;

/** A voice client with its own implementation of the protocol. All samples of a frame have the same value. */
export async function connectVoice(service: RunningService, client: TestClient) {
  const { udpKeyHex, sidBinHex, tagBytes } = client.udp;
  const key = Buffer.from(udpKeyHex, 'hex');
  const socket = createSocket('udp4');
  await new Promise<void>((resolve) => socket.bind(0, '127.0.0.1', resolve));
  const packets: { flags: number; payload: Buffer }[] = [];
  let sequence = 0;

  const tagOf = (header: Buffer, payload: Buffer) =>
    createHmac('sha256', key)
      .update(Buffer.concat([header, payload]))
      .digest()
      .subarray(0, tagBytes);

  socket.on('message', (packet) => {
    const header = packet.subarray(0, 25);
    const payload = packet.subarray(25 + tagBytes);
    if (!tagOf(header, payload).equals(packet.subarray(25, 25 + tagBytes))) return;
    packets.push({ flags: packet[24] ?? 0, payload });
  });

  const pack = (payload: Buffer, flags: number): Buffer => {
    // The relay only accepts a number above the last one it took, starting from 0, so the first
    // packet has to be 1.
    sequence += 1;
    // 4 fixed bytes, 16 of the sid, then zeros for the sequence number at offset 20 and the flags
    // at 24.
    const header = Buffer.from(`4b510201${sidBinHex}${'0'.repeat(10)}`, 'hex');
    header.writeUInt32BE(sequence, 20);
    header[24] = flags;
    return Buffer.concat([header, tagOf(header, payload), payload]);
  };
  const sendRaw = (packet: Buffer) => socket.send(packet, service.voicePort, '127.0.0.1');

  // Gives up silently after the timeout, so it's the caller's assertion that fails.
  const until = async (isReady: () => boolean) => {
    const deadline = Date.now() + TIMEOUT_MS;
    while (!isReady() && Date.now() < deadline) await new Promise((wake) => setTimeout(wake, 5));
  };
  const speechPackets = () => packets.filter(({ flags }) => flags === 0);
  const speak = (sample: number) => {
    // 480 samples, which the relay counts as 60 ms.
    const payload = Buffer.alloc(960);
    for (let offset = 0; offset < payload.length; offset += 2) payload.writeInt16LE(sample, offset);
    const packet = pack(payload, 0);
    sendRaw(packet);
    return packet;
  };
  /** Waits until the relay has processed everything sent so far, by waiting for its reply to a probe. */
  const settled = async () => {
    const before = packets.length - speechPackets().length;
    sendRaw(pack(Buffer.alloc(0), 1));
    await until(() => packets.length - speechPackets().length > before);
  };

  const { data } = await client.request('MEDIA_BIND', {
    kind: 'voice',
    udpPort: socket.address().port,
  });
  // The relay sends to the address of the last valid packet, so a client that only listens would
  // get nothing without this probe.
  await settled();

  return {
    endpoints: data.voiceEndpoints as number,
    speak,
    sendRaw,
    settled,
    /** Waits for this many frames, and returns the sample value of each. */
    async heard(count: number): Promise<number[]> {
      // Counts from the start, so frames returned by an earlier call are included again.
      await until(() => speechPackets().length >= count);
      return speechPackets().map(({ payload }) => payload.readInt16LE(0));
    },
    close: () => socket.close(),
  };
}
