import type { LockScreenControls, RoomButtons, ShownRoom } from '../lock_screen_controls';

export class FakeLockScreenControls implements LockScreenControls {
  /** Everything that was shown; each call to `end` adds null. */
  readonly shown: (ShownRoom | null)[] = [];
  buttons: RoomButtons | null = null;

  show(room: ShownRoom): void {
    this.shown.push(room);
  }

  end(): void {
    this.shown.push(null);
  }

  setButtons(buttons: RoomButtons): void {
    this.buttons = buttons;
  }
}
