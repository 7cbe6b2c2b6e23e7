import type { FakeConnection, FakeNetwork } from '../platform/fake/network';
import type { JsonObject } from '../text/lenient_json';
import { Envelope } from './envelope';
import { encodeFrame, FrameReader } from './frames';

type Answer = readonly [op: string, data?: JsonObject];

/**
 * A realtime server for tests, on the fake network. Requests for which `answers` has no entry get
 * no reply.
 *
 *     const server = new FakeRealtimeServer(device.network);
 *     server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '7' }];
 *     server.push('CHAT_MSG', { text: 'Hello' });
 */
export class FakeRealtimeServer {
  readonly requests: Envelope[] = [];
  readonly answers: Record<string, ((request: Envelope) => Answer | null) | undefined> = {
    HELLO: () => ['HELLO_OK'],
    AUTH: () => ['AUTH_OK', { sessionId: 'session', nameId: 1_900_000_001 }],
    PING: () => ['PONG'],
  };
  /** The newest connection. */
  connection!: FakeConnection;

  constructor(network: FakeNetwork) {
    network.onConnect = (connection) => {
      this.connection = connection;
      const frames = new FrameReader();
      connection.onData = (bytes) => {
        for (const json of frames.read(bytes, 1_048_576)) {
          this.receive(Envelope.fromJson(json as JsonObject));
        }
      };
    };
  }

  /** The data of all requests for this operation, oldest first. */
  dataOf(op: string): (JsonObject | null)[] {
    return this.requests.filter((request) => request.op === op).map(({ data }) => data);
  }

  push(op: string, data?: JsonObject): void {
    this.send(new Envelope(op, { data }));
  }

  send(...envelopes: Envelope[]): void {
    const frames = envelopes.map((envelope) => [...encodeFrame(envelope.toString())]);
    this.connection.send(Uint8Array.from(frames.flat()));
  }

  private receive(request: Envelope): void {
    this.requests.push(request);
    const answer = this.answers[request.op]?.(request);
    if (answer) {
      const [op, data] = answer;
      this.send(new Envelope(op, { rid: request.rid, data }));
    }
  }
}
