/*
 * Adapts Node's timers, fetch and sockets to the platform interfaces of the app, so tests can run
 * its network code against a real service. nodePlatform starts from the fake platform and replaces
 * only clock and network. Errors from TCP and HTTP pass through networkFailure, so callers meet a
 * single error type. openUdp stands apart from the platform object and is called directly.
 */
import { createSocket } from 'node:dgram';
import { connect } from 'node:net';
import { Failure } from '../gateway/failure';
import type { Clock } from '../src/platform/clock';
import { type FakePlatform, fakePlatform } from '../src/platform/fake/fake_platform';
import {
  type HttpReply,
  type HttpRequest,
  type Network,
  NetworkFailure,
  type Servers,
  type TcpListener,
  type TcpSocket,
  type UdpSocket,
} from '../src/platform/network';
import type { Platform } from '../src/platform/platform';

/** A platform that uses the real clock and real sockets. Everything else is faked. */
export function nodePlatform(service: { readonly url: string }): NodePlatform {
  // The realtime connection needs a bare host name, while the other servers are given as whole
  // URLs.
  const { hostname } = new URL(service.url);
  const servers = { api: service.url, web: service.url, panel: service.url };
  const network = new NodeNetwork({ ...servers, realtimeHost: hostname });
  // The order matters: clock and network come after the spread, so they override the fakes.
  return { ...fakePlatform(), clock, network };
}

type NodePlatform = Omit<FakePlatform, 'clock' | 'network'> & Pick<Platform, 'clock' | 'network'>;

const clock: Clock = {
  // Gives milliseconds since the Unix epoch, with fractions. It never runs backwards, even if the
  // system time is adjusted.
  now: () => performance.timeOrigin + performance.now(),
  after(milliseconds, run) {
    const timer = setTimeout(run, milliseconds);
    return { cancel: () => clearTimeout(timer) };
  },
  every(milliseconds, run) {
    const timer = setInterval(run, milliseconds);
    return { cancel: () => clearInterval(timer) };
  },
};

class NodeNetwork implements Network {
  constructor(readonly servers: Servers) {}

  connectTcp(
    host: string,
    port: number,
    timeoutMs: number,
    listener: TcpListener,
  ): Promise<TcpSocket> {
    return new Promise((resolve, reject) => {
      const socket = connect({ host, port, noDelay: true });
      // Destroying the socket with an error emits 'error', so a timeout takes the same path as a
      // refused connection and rejects the promise.
      const timer = clock.after(timeoutMs, () =>
        socket.destroy(new Failure('timeout', 'No connection in time')),
      );
      // Decides who learns of the end of the connection. Until it is established, that is the
      // caller, through the rejected promise; afterwards the listener, through onError or onEnd;
      // and nobody once the app itself has closed or destroyed the socket.
      let finish = (failure: NetworkFailure | null) => reject(failure);
      socket.once('connect', () => {
        timer.cancel();
        finish = (failure) => (failure ? listener.onError(failure) : listener.onEnd());
        resolve({
          write: (bytes) => void socket.write(bytes),
          close: () => {
            finish = () => {};
            // Lets data that is already written go out before the socket is destroyed, whereas
            // destroy below drops it.
            socket.destroySoon();
            return new Promise((closed) => socket.once('close', () => closed()));
          },
          destroy: () => {
            finish = () => {};
            socket.destroy();
          },
        });
      });
      socket.on('data', (bytes) => listener.onData(bytes));
      socket.on('end', () => finish(null));
      socket.on('error', (error) => {
        timer.cancel();
        finish(networkFailure(error));
      });
    });
  }

  /**
   * The timeout covers reading the body as well as waiting for the headers. Replies with an error
   * status are returned normally; only failures without a complete reply throw.
   */
  async http({ url, timeoutMs, ...request }: HttpRequest): Promise<HttpReply> {
    try {
      const reply = await fetch(url, {
        ...request,
        body: request.body as BodyInit,
        signal: AbortSignal.timeout(timeoutMs),
      });
      return {
        status: reply.status,
        contentType: reply.headers.get('content-type') ?? '',
        body: new Uint8Array(await reply.arrayBuffer()),
      };
    } catch (error) {
      // Node's fetch wraps connection errors in a general TypeError and keeps the real one in its
      // cause. A timeout has no such cause, so the error itself is used.
      throw networkFailure((error as Error).cause ?? error);
    }
  }

  pictureSource(url: string): string {
    return url;
  }

  videoSource(url: string): string {
    return url;
  }
}

/** Opens a UDP socket directly, without the gateway. */
export async function openUdp(_clock: Clock, host: string): Promise<UdpSocket> {
  const socket = createSocket('udp4');
  // Port 0 asks the system for a free port, which localPort reports once the socket is bound.
  await new Promise<void>((resolve) => socket.bind(0, host, resolve));
  let open = true;
  const udp: UdpSocket = {
    localPort: socket.address().port,
    onDatagram: null,
    onClosed: null,
    // As in a browser, data that is sent after closing is dropped silently.
    send: (bytes, port) => void (open && socket.send(bytes, port, host)),
    setListening() {},
    setYielding() {},
    close() {
      open = false;
      socket.close();
    },
  };
  // Reads onDatagram for each datagram, so the handler can be set or replaced later. Datagrams
  // that arrive while it is null are dropped.
  socket.on('message', (bytes, { port }) => udp.onDatagram?.(bytes, port));
  return udp;
}

function networkFailure(error: unknown): NetworkFailure {
  const { kind, message } = Failure.from(error);
  return new NetworkFailure(kind, message);
}
