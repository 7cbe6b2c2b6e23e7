import { makeAutoObservable, observableRef } from 'mobx';
import { model } from '../model/model';
import { GeneralSetCtrl } from '../settings/general_set_ctrl';
import { mpStart } from '../ui/sounds';
import { LocalNotificationService } from './notifications';
import { type ConnectionStage, type RoomEngine, RoomStay } from './room_stay';

/** The way into the current room, the watch over its connection, and the way out. */
export class RoomConnection {
  private stay: RoomStay | null = null;

  constructor(private readonly engine: RoomEngine) {
    makeAutoObservable<RoomConnection, 'stay' | 'engine'>(this, {
      stay: observableRef,
      engine: false,
    });
    engine.onTransportError = () => this.stay?.lose();
  }

  get connectionStage(): ConnectionStage {
    return this.stay?.stage ?? 'idle';
  }

  /** Why the entry failed, or what it waits for; "" otherwise. */
  get lastError(): string {
    return this.stay?.message ?? '';
  }

  /** How many of the attempts of the current outage are used up. */
  get reconnectAttempt(): number {
    return this.stay?.reconnectAttempt ?? 0;
  }

  /**
   * Enters the chosen room. Resolves when the outcome shows in the stage; somebody at the door is
   * still to be let in then.
   */
  async loginAuto(): Promise<void> {
    this.stay?.end();
    if (this.stay) void this.engine.close();
    const stay = new RoomStay(this.engine);
    this.stay = stay;
    await stay.enter();
  }

  async syncRoomPresence(force = false): Promise<void> {
    await this.stay?.syncPresence(force);
  }

  /** Tells the server that the user leaves. From then on nothing comes back by itself. */
  async sendRoomExit(): Promise<void> {
    await this.stay?.sayGoodbye();
  }

  /**
   * Leaves the room, or gives up an entry. With `clearAll` everything about the room is forgotten;
   * without, the user can enter it again as chosen.
   */
  async leaveRoomSession(clearAll: boolean): Promise<void> {
    const { stay } = this;
    const told = stay?.sayGoodbye();
    if (stay?.entered) await told;
    // Meanwhile the user may have entered again, and that is not what was to be left.
    if (this.stay !== stay) return;
    playLeaveSound();
    this.stay = null;
    const closed = this.engine.close();
    if (clearAll) model.resetRoom();
    else model.room.entry = 'none';
    await closed;
    await LocalNotificationService.cancelRoomSession();
  }
}

function playLeaveSound(): void {
  const onMic = ['1', '-1'].includes(model.room.MyMic);
  if (!onMic && !GeneralSetCtrl.muteGeneralSoundsEnabled()) void mpStart('del');
}
