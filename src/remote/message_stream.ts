import type { Envelope } from './envelope';

interface MessageListener {
  onMessage(envelope: Envelope): void;
  /** The connection is lost; nothing follows. */
  onLost?(failure: Error): void;
}

/** Tells everyone who listens what arrives on a connection. */
export class MessageStream {
  /**
   * Those who listen now. Each change makes a new list: who keeps an older one can tell those who
   * listened when something arrived.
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
      // Its subscription may have ended since.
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
