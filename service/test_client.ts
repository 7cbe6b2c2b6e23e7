import { connect, type Socket } from 'node:net';
import { HEARTBEAT_MS } from './protocol/connection';
import type { RunningService } from './service';

export interface Message {
  op: string;
  rid?: string;
  sid?: string;
  // biome-ignore lint/suspicious/noExplicitAny: tests read whatever the service sent.
  data: Record<string, any>;
}

const TIMEOUT_MS = 30_000;

/** Nicknames and passwords from the example data, by role. */
const EXAMPLE_NAMES = {
  owner: ['سلطان', 'owner'],
  master: ['Dalia', 'master'],
  admin: ['Karim', 'admin'],
  member: ['نورة', 'member'],
  manager: ['المدير العام', 'manager'],
} as const;

/** A client with its own implementation of the protocol, over a real socket. */
export class TestClient {
  nameId = 0;
  udp = { udpKeyHex: '', sidBinHex: '', tagBytes: 0 };
  closed = false;
  readonly messages: Message[] = [];
  private buffer = Buffer.alloc(0);
  private lastRid = 0;
  private readonly waiters = new Set<() => void>();

  private constructor(readonly socket: Socket) {
    socket.on('data', (chunk) => {
      this.buffer = Buffer.concat([this.buffer, chunk]);
      while (this.buffer.length >= 4 && this.buffer.length >= 4 + this.buffer.readUInt32BE(0)) {
        const end = 4 + this.buffer.readUInt32BE(0);
        this.messages.push(JSON.parse(this.buffer.toString('utf8', 4, end)));
        this.buffer = this.buffer.subarray(end);
      }
      this.wake();
    });
    socket.on('error', () => {});
    socket.on('close', () => {
      this.closed = true;
      this.wake();
    });
  }

  /** If `address` is given, connects like the gateway does for a phone at that address. */
  static async connect(
    service: Pick<RunningService, 'tcpPort'>,
    address?: string,
  ): Promise<TestClient> {
    const socket = connect(service.tcpPort, '127.0.0.1');
    await new Promise((resolve) => socket.once('connect', resolve));
    if (address) socket.write(`PROXY TCP4 ${address} 127.0.0.1 40000 41000\r\n`);
    return new TestClient(socket);
  }

  /** Connects, authenticates with the nickname and enters the room. */
  static async enter(
    service: Pick<RunningService, 'tcpPort'>,
    nickname: string,
    roomNo: string,
    passwords: { namePassword?: string; roomPassword?: string } = {},
    device = `device of ${nickname}`,
    address?: string,
  ): Promise<TestClient> {
    const client = await TestClient.connect(service, address);
    await client.request('HELLO');
    const { data } = await client.request('AUTH', { nickname, guest: true, installId: device });
    client.nameId = data.nameId;
    client.udp = data.udp;
    const reply = await client.request('ROOM_JOIN', { roomNo, ...passwords });
    if (reply.op === 'ERR') throw new Error(reply.data.code);
    client.startHeartbeat();
    return client;
  }

  /** On a busy machine, a test can take longer than the service waits for a sign of life. */
  private startHeartbeat(): void {
    const ping = () => this.send(JSON.stringify({ v: 2, op: 'PING', rid: 'heartbeat' }));
    const heartbeat = setInterval(ping, HEARTBEAT_MS).unref();
    this.socket.on('close', () => clearInterval(heartbeat));
  }

  static enterAs(
    who: keyof typeof EXAMPLE_NAMES,
    service: Pick<RunningService, 'tcpPort'>,
    roomNo: string,
  ): Promise<TestClient> {
    const [nickname, namePassword] = EXAMPLE_NAMES[who];
    return TestClient.enter(service, nickname, roomNo, { namePassword });
  }

  async request(op: string, data?: object): Promise<Message> {
    this.lastRid += 1;
    const rid = `r${this.lastRid}`;
    this.send(JSON.stringify({ v: 2, op, rid, data }));
    return this.next((message) => message.rid === rid);
  }

  send(payload: string, length = Buffer.byteLength(payload)): void {
    const header = Buffer.alloc(4);
    header.writeUInt32BE(length);
    this.socket.write(Buffer.concat([header, Buffer.from(payload)]));
  }

  /** Returns the next push of this kind, which may have been received already. Each push is returned only once. */
  nextPush(op: string, matches: (data: Message['data']) => boolean = () => true): Promise<Message> {
    return this.next((message) => !message.rid && message.op === op && matches(message.data), op);
  }

  async next(matches: (message: Message) => boolean, wanted = 'a reply'): Promise<Message> {
    const deadline = Date.now() + TIMEOUT_MS;
    for (;;) {
      const index = this.messages.findIndex(matches);
      const [found] = index < 0 ? [] : this.messages.splice(index, 1);
      if (found) return found;
      if (this.closed || Date.now() > deadline) throw new Error(`${wanted} was not received`);
      await this.waitForChange(deadline - Date.now());
    }
  }

  async disconnect(): Promise<void> {
    this.socket.destroy();
    while (!this.closed) await this.waitForChange(TIMEOUT_MS);
  }

  /** Waits until the service closes the connection. Returns false if it doesn't. */
  async waitForClose(): Promise<boolean> {
    if (!this.closed) await this.waitForChange(TIMEOUT_MS);
    return this.closed;
  }

  private waitForChange(timeoutMs: number): Promise<void> {
    return new Promise((resolve) => {
      const wake = () => {
        clearTimeout(timer);
        this.waiters.delete(wake);
        resolve();
      };
      const timer = setTimeout(wake, timeoutMs);
      this.waiters.add(wake);
    });
  }

  private wake(): void {
    for (const wake of [...this.waiters]) wake();
  }
}
