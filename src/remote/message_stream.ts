import type { Envelope } from './envelope';

interface MessageListener {
  onMessage(envelope: Envelope): void;
  /** The connection is lost; no more messages follow. */
  onLost?(failure: Error): void;
}

/** Passes everything that arrives on a connection on to its listeners. */
export class MessageStream {
  /**
   * The current listeners. Each change replaces the list, so an older one still has those who were
   * listening when a message arrived.
   */
  audience: readonly MessageListener[] = [];

  /** Returns the function that ends the subscription. */
  listen(listener: MessageListener): () => void {
    this.audience = [...this.audience, listener];
    return () => {
      this.audience = this.audience.filter((other) => other !== listener);
    };
  }

  publish(envelope: Envelope, listeners: readonly MessageListener[]): void {
    this.emit(listeners, (listener) => listener.onMessage(envelope));
  }

  publishLoss(failure: Error): void {
    this.emit(this.audience, (listener) => listener.onLost?.(failure));
  }

  end(): void {
    this.audience = [];
  }

  private emit(
    listeners: readonly MessageListener[],
    notify: (listener: MessageListener) => void,
  ): void {
    for (const listener of listeners) {
      // The listener may have unsubscribed in the meantime.
      if (!this.audience.includes(listener)) {
        continue;
      }
      try {
        notify(listener);
      } catch (error) {
        console.error('[Kestro V2] A listener failed:', error);
      }
    }
  }
}
