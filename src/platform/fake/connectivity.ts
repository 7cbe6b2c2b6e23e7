/*
 * Simulates the device's connection, which starts as wifi; a change is passed to the current
 * listeners and kept for later checks.
 */
import type { Connectivity, ConnectivityReading } from '../connectivity';

export class FakeConnectivity implements Connectivity {
  private readonly listeners = new Set<(reading: ConnectivityReading) => void>();
  private reading: ConnectivityReading = ['wifi'];

  async check(): Promise<ConnectivityReading> {
    return this.reading;
  }

  onChange(listener: (reading: ConnectivityReading) => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /** Simulates a change of the device's connection: `change('none')`, `change('mobile')`. */
  change(...reading: string[]): void {
    // Stored first, so that a listener that calls `check` gets the new reading.
    this.reading = reading;
    for (const listener of this.listeners) {
      listener(reading);
    }
  }
}
