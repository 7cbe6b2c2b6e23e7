import { type Clock, sleep } from '../clock';
import { NetworkFailure, type TcpListener, type TcpSocket } from '../network';
import { endWorker, startWorker } from '../page_workers';
import type { TcpCommand, TcpEvent } from './tcp_connection';
import TcpWorker from './tcp_worker?worker&inline';

const LONGEST_LEAVING_MS = 2_000;

/** A connection through the gateway. It has a worker of its own, which ends with it. */
export function openTcp(
  clock: Clock,
  path: string,
  timeoutMs: number,
  listener: TcpListener,
): Promise<TcpSocket> {
  return new Promise((resolve, reject) => {
    const worker = startWorker(TcpWorker);
    const order = (what: TcpCommand) => worker.postMessage(what);
    /** The listener hears of the connection only while it is open. */
    let isOpen = false;
    let tellGone = () => {};
    const gone = new Promise<void>((resolveGone) => {
      tellGone = resolveGone;
    });

    const close = async () => {
      isOpen = false;
      order({ type: 'close' });
      // The gateway may stay silent.
      await Promise.race([gone, sleep(clock, LONGEST_LEAVING_MS)]);
    };
    const finish = (failure: NetworkFailure | null) => {
      endWorker(worker);
      tellGone();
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
            write: (bytes) => order({ type: 'write', bytes }),
            close,
            destroy: () => void close(),
          });
          break;
        case 'bytes':
          try {
            if (isOpen) listener.onData(event.bytes);
          } finally {
            order({ type: 'next' });
          }
          break;
        case 'end':
          finish(null);
          break;
        case 'error':
          finish(new NetworkFailure(event.kind, event.message));
      }
    };
    order({ type: 'open', path, timeoutMs });
  });
}
