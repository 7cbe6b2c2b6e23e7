/** Shows the current room outside the app, for example on the lock screen. */
export interface LockScreenControls {
  /** Shows the room. Call this again whenever its details change. */
  show(room: ShownRoom): void;
  end(): void;
  /** Shows these buttons with the room, if the device supports them. */
  setButtons(buttons: RoomButtons): void;
}

export interface ShownRoom {
  readonly name: string;
  /** A line of text next to the name, for example who is speaking. */
  readonly text: string;
  /** The URL of the room's picture; "" if it has none. */
  readonly image: string;
}

export interface RoomButtons {
  readonly sound: Switch;
  /** The microphone switch; null while there is no microphone to mute. */
  readonly microphone: Switch | null;
  hangUp(): void;
}

interface Switch {
  readonly isOn: boolean;
  flip(): void;
}
