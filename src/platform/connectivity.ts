/** The active kinds of connection, such as "wifi" or "mobile"; "none" when there is none. */
export type ConnectivityReading = readonly string[];

export interface Connectivity {
  check(): Promise<ConnectivityReading>;
  /** Returns the function that ends the subscription. */
  onChange(listener: (reading: ConnectivityReading) => void): () => void;
}
