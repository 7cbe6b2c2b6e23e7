import type { Clock } from '../clock';
import { NetworkFailure } from '../network';
import { Tunnel } from './tunnel';
import type { EndEvent } from './tunnel_protocol';

export type TcpCommand =
  | { readonly type: 'open'; readonly path: string; readonly timeoutMs: number }
  | { readonly type: 'write'; readonly bytes: Uint8Array }
  /** The page has processed the last batch of bytes, and can receive the next one. */
  | { readonly type: 'next' }
  | { readonly type: 'close' };

export type TcpEvent =
  { readonly type: 'open' } | { readonly type: 'bytes'; readonly bytes: Uint8Array } | EndEvent;

/** The maximum size of a message. The gateway rejects larger ones. */
const MAX_MESSAGE_BYTES = 64 * 1024;
/** How much data the page receives at once. More would block the page for too long. */
const TARGET_BATCH_BYTES = 512 * 1024;
/**
 * If more data than this is waiting for the page, the connection is closed: reconnecting is faster than
 * catching up.
 */
const MAX_QUEUED_BYTES = 32 * 1024 * 1024;

/**
 * A TCP connection that runs in a worker. Browsers pass only a little of a web socket's data to a page
 * between its other tasks, so in a crowded room a busy page would fall further and further behind. The
 * worker passes on everything that has arrived in the meantime at once.
 */
export class TcpConnection {
  private tunnel: Tunnel | null = null;
  private readonly queue: Uint8Array[] = [];
  private queuedBytes = 0;
  /** How the connection has ended. The page is notified after it has received all earlier data. */
  private endEvent: EndEvent | null = null;
  private isPageBusy = false;

  constructor(
    private readonly clock: Clock,
    private readonly emit: (event: TcpEvent, transfer?: Transferable[]) => void,
  ) {}

  handleCommand(command: TcpCommand): void {
    switch (command.type) {
      case 'open':
        void this.open(command.path, command.timeoutMs);
        break;
      case 'write':
        this.write(command.bytes);
        break;
      case 'next':
        this.isPageBusy = false;
        this.deliver();
        break;
      case 'close':
        void this.close();
    }
  }

  private async open(path: string, timeoutMs: number): Promise<void> {
    try {
      this.tunnel = await Tunnel.open(this.clock, path, timeoutMs, {
        onBytes: (bytes) => this.receive(bytes),
        onClosed: (failure) => this.end(failure),
      });
      this.emit({ type: 'open' });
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
    this.clearQueue();
    await this.tunnel?.close();
    this.end(null);
  }

  private receive(bytes: Uint8Array): void {
    this.queue.push(bytes);
    this.queuedBytes += bytes.length;
    if (this.queuedBytes <= MAX_QUEUED_BYTES) {
      this.deliver();
      return;
    }
    this.clearQueue();
    void this.tunnel?.close();
    this.end(new NetworkFailure('reset', 'Too much data is waiting for the page'));
  }

  private end(failure: NetworkFailure | null): void {
    this.endEvent = failure
      ? { type: 'error', kind: failure.kind, message: failure.message }
      : { type: 'end' };
    this.deliver();
  }

  private deliver(): void {
    if (this.isPageBusy) return;
    if (this.queue.length > 0) {
      const bytes = this.takeBatch();
      this.isPageBusy = true;
      this.emit({ type: 'bytes', bytes }, [bytes.buffer]);
    } else if (this.endEvent) this.emit(this.endEvent);
  }

  private takeBatch(): Uint8Array<ArrayBuffer> {
    let [count, length] = [0, 0];
    while (count < this.queue.length && length < TARGET_BATCH_BYTES) {
      length += this.queue[count++]!.length;
    }
    const batch = new Uint8Array(length);
    let offset = 0;
    for (const chunk of this.queue.splice(0, count)) {
      batch.set(chunk, offset);
      offset += chunk.length;
    }
    this.queuedBytes -= length;
    return batch;
  }

  private clearQueue(): void {
    this.queue.length = 0;
    this.queuedBytes = 0;
  }
}
