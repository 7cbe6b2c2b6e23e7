import type { FakeConnection, FakeNetwork } from '../platform/fake/network';
import type { Data } from '../text/lenient';
import { KestroV2Envelope } from './envelope';
import { encodeFrame, FrameReader } from './frames';

type Answer = readonly [op: string, data?: Data];

/**
 * The realtime server, played by a test on its fake network. A request whose op has no answer waits.
 *
 *     const server = new FakeRealtimeServer(device.network);
 *     server.answers.ROOM_JOIN = () => ['ROOM_STATE', { roomNo: '7' }];
 *     server.push('CHAT_MSG', { text: 'Hello' });
 */
export class FakeRealtimeServer {
  readonly requests: KestroV2Envelope[] = [];
  readonly answers: Record<string, ((request: KestroV2Envelope) => Answer | null) | undefined> = {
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
          this.receive(KestroV2Envelope.fromJson(json as Data));
        }
      };
    };
  }

  /** What the client asked of this operation, in order. */
  dataOf(op: string): (Data | null)[] {
    return this.requests.filter((request) => request.op === op).map(({ data }) => data);
  }

  push(op: string, data?: Data): void {
    this.send(new KestroV2Envelope(op, { data }));
  }

  send(...envelopes: KestroV2Envelope[]): void {
    const frames = envelopes.map((envelope) => [...encodeFrame(envelope.toString())]);
    this.connection.send(Uint8Array.from(frames.flat()));
  }

  private receive(request: KestroV2Envelope): void {
    this.requests.push(request);
    const answer = this.answers[request.op]?.(request);
    if (answer) {
      const [op, data] = answer;
      this.send(new KestroV2Envelope(op, { rid: request.rid, data }));
    }
  }
}
