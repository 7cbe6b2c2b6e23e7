import { wasInside } from '../../model/join_state';
import { model } from '../../model/model';
import { personalSettings } from '../../settings/personal_settings';
import { playSound } from '../../ui/sounds';
import { changeJoinState } from '../join_state_changes';
import { setRoomVoiceFactory } from '../mic/room_voice';
import { SessionVoice } from '../mic/session_voice';
import { notifications } from '../notifications';
import { persistedStay } from '../persistence/persisted_stay';
import { hasNewestLines } from '../visible_conversation';
import { roomEngine } from './room_engine';
import { type RoomEngine, RoomStay } from './room_stay';

/** What the user has in the room ends with the first, and waits for them after the second. */
export type Leaving = 'for good' | 'for now';

/** The way into the current room and out of it. Where the user stands with it, `model.room.joinState` says. */
export class RoomConnection {
  private stay: RoomStay | null = null;

  constructor(private readonly engine: RoomEngine) {
    engine.onConnectionLost = () => this.stay?.markCutOff();
  }

  /** Enters the chosen room. Resolves when the first attempt is over. */
  enter(): Promise<void> {
    return this.startStay('entering');
  }

  /** Goes on in the room where the user was, before the page was loaded anew or in another one. */
  comeBack(): Promise<void> {
    return this.startStay('rejoining');
  }

  /** The user wants no more waiting, or to go on after whatever has kept them out. */
  retry(): void {
    if (model.room.isJoining) this.stay?.tryAgain();
    else void this.comeBack();
  }

  private async startStay(type: 'entering' | 'rejoining'): Promise<void> {
    this.stay?.end();
    if (this.stay) void this.engine.close();
    changeJoinState({ type });
    this.stay = new RoomStay(this.engine);
    await this.stay.begin();
  }

  async syncPresence(force = false): Promise<void> {
    await this.stay?.syncPresence(force);
  }

  /** Leaves the room: whoever begins it says for how long. */
  async leave(duration: Leaving): Promise<void> {
    if (duration === 'for good') {
      if (hasNewestLines()) void notifications.cancelAll();
      void persistedStay.forget();
    }
    await this.endStay(() => model.resetRoom());
  }

  /** Gives up an entry: the user can enter the room again as chosen. */
  async cancelEntry(): Promise<void> {
    await this.endStay(() => changeJoinState({ type: 'entry cancelled' }));
  }

  private async endStay(reset: () => void): Promise<void> {
    const { stay } = this;
    const { isOnMic, joinState } = model.room;
    const waitsForServer = wasInside(joinState);
    const leaving = stay?.sayGoodbye();
    if (waitsForServer) await leaving;
    // Meanwhile the user may have entered again, and that is not what was to be left.
    if (this.stay !== stay) return;
    if (!isOnMic && !personalSettings.muteVoiceNoti) void playSound('del');
    this.stay = null;
    const closed = this.engine.close();
    reset();
    await closed;
  }
}

setRoomVoiceFactory((session) => new SessionVoice(session));

/** The connection of the app. */
export const roomConnection = new RoomConnection(roomEngine);
