/*
 * Connects a page's `TcpListener` to a worker that holds the connection. Commands go to the worker
 * as messages, and its events settle the promise or reach the listener. The worker sends one batch
 * of bytes at a time and waits for `next` before it sends more, or reports the end.
 */
import { type Clock, sleep } from '../clock';
import { NetworkFailure, type TcpListener, type TcpSocket } from '../network';
import { endWorker, startWorker } from '../page_workers';
import type { TcpCommand, TcpEvent } from './tcp_connection';
import TcpWorker from './tcp_worker?worker&inline';

const CLOSE_TIMEOUT_MS = 2_000;

/**
 * Opens a TCP connection through the gateway. Each connection has its own worker, which ends with the
 * connection.
 */
export function openTcp(
  clock: Clock,
  path: string,
  timeoutMs: number,
  listener: TcpListener,
): Promise<TcpSocket> {
  return new Promise((resolve, reject) => {
    const worker = startWorker(TcpWorker);
    const sendCommand = (command: TcpCommand) => worker.postMessage(command);
    /** Whether the connection is open. The listener is notified only then. */
    let isOpen = false;
    let markClosed = () => {};
    const closed = new Promise<void>((resolveClosed) => {
      markClosed = resolveClosed;
    });

    const close = async () => {
      // From here on the listener hears nothing more, even if bytes or an end still arrive.
      isOpen = false;
      sendCommand({ type: 'close' });
      // Don't wait indefinitely, because the gateway may not respond.
      await Promise.race([closed, sleep(clock, CLOSE_TIMEOUT_MS)]);
    };
    const finish = (failure: NetworkFailure | null) => {
      endWorker(worker);
      markClosed();
      // Before opening, this rejects the caller's promise. After `close` the promise has long been
      // resolved, so the call has no effect and the end stays silent.
      if (!isOpen) reject(failure);
      else if (failure) listener.onError(failure);
      else listener.onEnd();
    };

    worker.onerror = () => finish(new NetworkFailure('other', "The connection's worker failed"));
    worker.onmessage = ({ data: event }: MessageEvent<TcpEvent>) => {
      switch (event.type) {
        case 'open':
          isOpen = true;
          resolve({
            // The bytes are posted without a transfer list, so they are copied and the caller's
            // array stays usable.
            write: (bytes) => sendCommand({ type: 'write', bytes }),
            close,
            destroy: () => void close(),
          });
          break;
        case 'bytes':
          try {
            if (isOpen) listener.onData(event.bytes);
          } finally {
            // The worker needs this answer even if the listener throws or the connection is
            // closing. Otherwise it would consider the page busy forever and hold back the end
            // event, which `close` waits for.
            sendCommand({ type: 'next' });
          }
          break;
        case 'end':
          finish(null);
          break;
        case 'error':
          finish(new NetworkFailure(event.kind, event.message));
      }
    };
    sendCommand({ type: 'open', path, timeoutMs });
  });
}
