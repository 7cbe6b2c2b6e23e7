import type { KestroV2Envelope } from './envelope';

export interface MessageListener {
  onMessage(envelope: KestroV2Envelope): void;
  /** The connection is lost; nothing follows. */
  onLost?(failure: Error): void;
}

/** Tells everyone who listens what arrives on a connection. */
export class MessageStream {
  private readonly listeners = new Set<MessageListener>();

  /** Returns the function that ends the subscription. */
  listen(listener: MessageListener): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /** Those who listen now. Who joins them later hears nothing of what has arrived before. */
  audience(): readonly MessageListener[] {
    return [...this.listeners];
  }

  publish(envelope: KestroV2Envelope, audience: readonly MessageListener[]): void {
    this.tell(audience, (listener) => listener.onMessage(envelope));
  }

  publishLoss(failure: Error): void {
    this.tell(this.audience(), (listener) => listener.onLost?.(failure));
  }

  end(): void {
    this.listeners.clear();
  }

  private tell(
    audience: readonly MessageListener[],
    event: (listener: MessageListener) => void,
  ): void {
    for (const listener of audience) {
      // Its subscription may have ended since.
      if (!this.listeners.has(listener)) {
        continue;
      }
      try {
        event(listener);
      } catch (error) {
        console.error('[Kestro V2] A listener failed:', error);
      }
    }
  }
}
