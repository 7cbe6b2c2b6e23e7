/**
 * Calls to the device's service that keeps a room connected in the background. A device without the
 * service rejects, and the caller takes its honest "no".
 */
export interface KeepAliveChannel {
  /** Whether the device saves battery in a way that the user can change for the app. */
  readonly hasBatterySettings: boolean;
  call(method: string, args?: Readonly<Record<string, string | boolean>>): Promise<unknown>;
}
