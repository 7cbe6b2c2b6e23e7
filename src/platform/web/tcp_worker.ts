import { TcpLine, type TcpOrder } from './tcp_line';
import { workerClock } from './worker_clock';

const line = new TcpLine(workerClock, (event, transfer) => self.postMessage(event, { transfer }));

self.onmessage = ({ data }: MessageEvent<TcpOrder>) => line.obey(data);
