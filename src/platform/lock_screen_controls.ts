/** Shows the room outside the app, such as on the lock screen. */
export interface LockScreenControls {
  /** Call this again after each change. */
  show(room: ShownRoom): void;
  end(): void;
  /** Shows these buttons with the room, if the device supports them. */
  setButtons(buttons: RoomButtons): void;
}

export interface ShownRoom {
  readonly name: string;
  /** A line next to the name, such as who is speaking. */
  readonly text: string;
  /** The URL of the room's picture, "" without one. */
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
