/** The active kinds of connection, such as "wifi" or "mobile"; "none" while the device is offline. */
export type ConnectivityReading = readonly string[];

export interface Connectivity {
  check(): Promise<ConnectivityReading>;
  /** Reports changes of the connection. Returns a function that unsubscribes the listener. */
  onChange(listener: (reading: ConnectivityReading) => void): () => void;
}
