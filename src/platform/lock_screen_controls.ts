/** Shows the room outside the app, on the device's lock screen for example. */
export interface LockScreenControls {
  /** Again for each change. */
  show(room: ShownRoom): void;
  end(): void;
  /** Gives the room these buttons there, as far as the device has them. */
  offerButtons(buttons: RoomButtons): void;
}

export interface ShownRoom {
  readonly name: string;
  /** Who speaks, for example. */
  readonly text: string;
  /** The address of the room's picture, "" without one. */
  readonly image: string;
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
