/*
 * Runs one `TcpConnection` in a worker: page commands go in, and events go back with their buffers
 * transferred, not copied.
 */
import { type TcpCommand, TcpConnection } from './tcp_connection';
import { workerClock } from './worker_clock';

const connection = new TcpConnection(workerClock, (event, transfer) =>
  self.postMessage(event, { transfer }),
);

self.onmessage = ({ data }: MessageEvent<TcpCommand>) => connection.handleCommand(data);
