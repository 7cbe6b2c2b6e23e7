import { makeAutoObservable, observableRef } from 'mobx';
import { model } from '../../model/model';
import { personalSettings } from '../../settings/personal_settings';
import { playSound } from '../../ui/sounds';
import { hasNewestLines } from '../in_sight';
import { keptStay } from '../kept/kept_stay';
import { isOwnMicActive } from '../mic/mic_requests';
import { useRoomVoice } from '../mic/room_voice';
import { SessionVoice } from '../mic/voice';
import { notifications } from '../notifications';
import { roomEngine } from './room_engine';
import { type ConnectionStage, type RoomEngine, RoomStay } from './room_stay';

/** What the user has in the room ends with the first, and waits for them after the second. */
export type Leaving = 'for good' | 'for now';

/** The way into the current room, the watch over its connection, and the way out. */
export class RoomConnection {
  private stay: RoomStay | null = null;

  constructor(private readonly engine: RoomEngine) {
    makeAutoObservable<RoomConnection, 'stay' | 'engine'>(this, {
      stay: observableRef,
      engine: false,
    });
    engine.onConnectionLost = () => this.stay?.lose();
  }

  get stage(): ConnectionStage {
    return this.stay?.stage ?? 'idle';
  }

  /** Why the entry failed, or what it waits for; "" otherwise. */
  get lastError(): string {
    return this.stay?.reason ?? '';
  }

  /** How many of the attempts of the current outage are used up. */
  get reconnectAttempt(): number {
    return this.stay?.reconnectAttempt ?? 0;
  }

  /**
   * Enters the chosen room. Resolves when the outcome shows in the stage; somebody at the door is
   * still to be let in then.
   */
  enter(): Promise<void> {
    return this.begin(false);
  }

  /** Goes on in the room where the user was, before the page was loaded anew or in another one. */
  comeBack(): Promise<void> {
    return this.begin(true);
  }

  /** The user wants no more waiting, or another attempt after the last one. */
  retry(): void {
    if (this.stage === 'error') void this.comeBack();
    else this.stay?.tryAgain();
  }

  private async begin(isBack: boolean): Promise<void> {
    this.stay?.end();
    if (this.stay) void this.engine.close();
    const stay = new RoomStay(this.engine);
    this.stay = stay;
    await stay.enter(isBack);
  }

  async syncPresence(force = false): Promise<void> {
    await this.stay?.syncPresence(force);
  }

  /** Whether the user is still to get into the room, for the first time or again. */
  get isOnWayIn(): boolean {
    return this.stay?.isOnWayIn ?? false;
  }

  /** Leaves the room: whoever begins it says for how long. */
  async leave(until: Leaving): Promise<void> {
    if (until === 'for good') {
      if (hasNewestLines()) void notifications.cancelAll();
      void keptStay.forget();
    }
    await this.end(() => model.resetRoom());
  }

  /** Gives up an entry: the user can enter the room again as chosen. */
  async cancelEntry(): Promise<void> {
    await this.end(() => {
      model.room.entry = 'none';
    });
  }

  private async end(clear: () => void): Promise<void> {
    const { stay } = this;
    const told = stay?.sayGoodbye();
    if (stay?.entered) await told;
    // Meanwhile the user may have entered again, and that is not what was to be left.
    if (this.stay !== stay) return;
    playLeaveSound();
    this.stay = null;
    const closed = this.engine.close();
    clear();
    await closed;
  }
}

useRoomVoice((session) => new SessionVoice(session));

/** The connection of the app. */
export const roomConnection = new RoomConnection(roomEngine);

function playLeaveSound(): void {
  if (!isOwnMicActive() && !personalSettings.muteVoiceNoti) void playSound('del');
}
