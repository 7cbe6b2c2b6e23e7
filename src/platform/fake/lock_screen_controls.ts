import type { LockScreenControls, RoomButtons, ShownRoom } from '../lock_screen_controls';

export class FakeLockScreenControls implements LockScreenControls {
  /** All that was shown, null for the end. */
  readonly shown: (ShownRoom | null)[] = [];
  buttons: RoomButtons | null = null;

  show(room: ShownRoom): void {
    this.shown.push(room);
  }

  end(): void {
    this.shown.push(null);
  }

  offerButtons(buttons: RoomButtons): void {
    this.buttons = buttons;
  }
}
