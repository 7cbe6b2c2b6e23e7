import type { Envelope } from './envelope';

interface MessageListener {
  onMessage(envelope: Envelope): void;
  /** The connection is lost; no more messages follow. */
  onLost?(failure: Error): void;
}

/** Passes all messages from a connection on to the listeners. */
export class MessageStream {
  /**
   * The current listeners. The list is replaced on every change, so a copy from the time when a message
   * arrived still contains the listeners of that time.
   */
  listeners: readonly MessageListener[] = [];

  /** Returns the function that ends the subscription. */
  listen(listener: MessageListener): () => void {
    this.listeners = [...this.listeners, listener];
    return () => {
      this.listeners = this.listeners.filter((other) => other !== listener);
    };
  }

  publish(envelope: Envelope, listeners: readonly MessageListener[]): void {
    this.emit(listeners, (listener) => listener.onMessage(envelope));
  }

  publishDisconnect(failure: Error): void {
    this.emit(this.listeners, (listener) => listener.onLost?.(failure));
  }

  end(): void {
    this.listeners = [];
  }

  private emit(
    listeners: readonly MessageListener[],
    notify: (listener: MessageListener) => void,
  ): void {
    for (const listener of listeners) {
      // The listener may have unsubscribed in the meantime.
      if (!this.listeners.includes(listener)) {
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
