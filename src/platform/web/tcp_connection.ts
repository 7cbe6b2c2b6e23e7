import type { Clock } from '../clock';
import { NetworkFailure } from '../network';
import { Tunnel } from './tunnel';
import type { LastEvent } from './tunnel_protocol';

export type TcpCommand =
  | { readonly type: 'open'; readonly path: string; readonly timeoutMs: number }
  | { readonly type: 'write'; readonly bytes: Uint8Array }
  /** The page has dealt with the last bytes. */
  | { readonly type: 'next' }
  | { readonly type: 'close' };

export type TcpEvent =
  { readonly type: 'open' } | { readonly type: 'bytes'; readonly bytes: Uint8Array } | LastEvent;

/** The gateway takes no larger message. */
const MAX_MESSAGE_BYTES = 64 * 1024;
/** More at once would keep the page from the user for too long. */
const FULL_BATCH_BYTES = 512 * 1024;
/** A page that is so far behind does better with a new connection. */
const MAX_WAITING_BYTES = 32 * 1024 * 1024;

/**
 * One TCP connection, read beside the page. Browsers hand a page only a little of a web socket
 * between its other tasks, so a busy one would fall further and further behind a full room. From
 * here it gets all that has come meanwhile at once.
 */
export class TcpConnection {
  private tunnel: Tunnel | null = null;
  private readonly waiting: Uint8Array[] = [];
  private waitingBytes = 0;
  /** How the connection has ended, while bytes still wait that came before. */
  private last: LastEvent | null = null;
  private isPageBusy = false;

  constructor(
    private readonly clock: Clock,
    private readonly tell: (event: TcpEvent, transfer?: Transferable[]) => void,
  ) {}

  handleCommand(order: TcpCommand): void {
    switch (order.type) {
      case 'open':
        void this.open(order.path, order.timeoutMs);
        break;
      case 'write':
        this.write(order.bytes);
        break;
      case 'next':
        this.isPageBusy = false;
        this.handOver();
        break;
      case 'close':
        void this.close();
    }
  }

  private async open(path: string, timeoutMs: number): Promise<void> {
    try {
      this.tunnel = await Tunnel.open(this.clock, path, timeoutMs, {
        onBytes: (bytes) => this.receive(bytes),
        onOver: (failure) => this.end(failure),
      });
      this.tell({ type: 'open' });
    } catch (error) {
      this.end(error instanceof NetworkFailure ? error : new NetworkFailure('other', `${error}`));
    }
  }

  private write(bytes: Uint8Array): void {
    for (let start = 0; start < bytes.length; start += MAX_MESSAGE_BYTES) {
      this.tunnel?.send(bytes.subarray(start, start + MAX_MESSAGE_BYTES));
    }
  }

  private async close(): Promise<void> {
    this.forgetWaiting();
    await this.tunnel?.close();
    this.end(null);
  }

  private receive(bytes: Uint8Array): void {
    this.waiting.push(bytes);
    this.waitingBytes += bytes.length;
    if (this.waitingBytes <= MAX_WAITING_BYTES) {
      this.handOver();
      return;
    }
    this.forgetWaiting();
    void this.tunnel?.close();
    this.end(new NetworkFailure('reset', 'More came than the page could read'));
  }

  private end(failure: NetworkFailure | null): void {
    this.last = failure
      ? { type: 'error', kind: failure.kind, message: failure.message }
      : { type: 'end' };
    this.handOver();
  }

  private handOver(): void {
    if (this.isPageBusy) return;
    if (this.waiting.length > 0) {
      const bytes = this.takeBatch();
      this.isPageBusy = true;
      this.tell({ type: 'bytes', bytes }, [bytes.buffer]);
    } else if (this.last) this.tell(this.last);
  }

  private takeBatch(): Uint8Array<ArrayBuffer> {
    let [count, length] = [0, 0];
    while (count < this.waiting.length && length < FULL_BATCH_BYTES) {
      length += this.waiting[count++]!.length;
    }
    const batch = new Uint8Array(length);
    let at = 0;
    for (const piece of this.waiting.splice(0, count)) {
      batch.set(piece, at);
      at += piece.length;
    }
    this.waitingBytes -= length;
    return batch;
  }

  private forgetWaiting(): void {
    this.waiting.length = 0;
    this.waitingBytes = 0;
  }
}
