/** The active kinds of connection, such as "wifi" or "mobile"; "none" while the device is offline. */
export type ConnectivityReading = readonly string[];

export interface Connectivity {
  check(): Promise<ConnectivityReading>;
  /** Returns a function that ends the subscription. */
  onChange(listener: (reading: ConnectivityReading) => void): () => void;
}
