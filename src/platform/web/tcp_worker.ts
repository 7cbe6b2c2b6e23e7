import { type TcpCommand, TcpConnection } from './tcp_connection';
import { workerClock } from './worker_clock';

const line = new TcpConnection(workerClock, (event, transfer) =>
  self.postMessage(event, { transfer }),
);

self.onmessage = ({ data }: MessageEvent<TcpCommand>) => line.handleCommand(data);
