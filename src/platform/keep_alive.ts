/**
 * Calls to the device's service that keeps a room connected in the background. A device without the
 * service rejects, and the caller takes its honest "no".
 */
export interface KeepAliveChannel {
  /** Whether the device saves battery in a way that the user can change for the app. */
  readonly hasBatterySettings: boolean;
  /** Whether the device shows the room outside the app, on its lock screen for example. */
  readonly showsRoom: boolean;
  call(method: string, args?: Readonly<Record<string, string | boolean>>): Promise<unknown>;
  /** Gives the room these buttons there, as far as the device has them. */
  offerButtons(buttons: RoomButtons): void;
}

export interface RoomButtons {
  readonly sound: Switch;
  /** Null while there is nothing to mute. */
  readonly microphone: Switch | null;
  hangUp(): void;
}

interface Switch {
  readonly isOn: boolean;
  flip(): void;
}
