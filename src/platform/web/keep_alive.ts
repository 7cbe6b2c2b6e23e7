import type { KeepAliveChannel, RoomButtons } from '../keep_alive';
import { RoomDisplay } from './room_display';

type Args = Readonly<Record<string, string | boolean>>;

/** A browser has no service that keeps a room; this is what it can do of its work. */
export class WebKeepAlive implements KeepAliveChannel {
  readonly hasBatterySettings = false;
  private readonly display = RoomDisplay.isThere ? new RoomDisplay() : null;
  private readonly answers: Readonly<Record<string, (args: Args) => unknown>> = {
    // Nothing restricts a page's battery use that the user could lift.
    isIgnoringBatteryOptimizations: () => true,
    start: ({ roomName, body, roomImage }) => {
      const image = roomImage ? this.pictureSource(String(roomImage)) : '';
      this.display?.show(String(roomName), String(body), image);
      return this.showsRoom;
    },
    stop: () => this.display?.end(),
  };

  constructor(private readonly pictureSource: (url: string) => string) {}

  get showsRoom(): boolean {
    return this.display !== null;
  }

  async call(method: string, args: Args = {}): Promise<unknown> {
    const answer = this.answers[method];
    if (!answer) throw new Error(`A browser has no ${method}`);
    return answer(args);
  }

  offerButtons(buttons: RoomButtons): void {
    this.display?.offerButtons(buttons);
  }
}
