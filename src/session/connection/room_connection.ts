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

/**
 * 'for good' deletes the user's chats and other data in the room; 'for now' keeps them until the user
 * returns.
 */
export type LeaveDuration = 'for good' | 'for now';

/** Enters and leaves the current room. `model.room.joinState` shows the progress and the result. */
export class RoomConnection {
  private stay: RoomStay | null = null;

  constructor(private readonly engine: RoomEngine) {
    engine.onConnectionLost = () => this.stay?.markConnectionLost();
  }

  /** Enters the chosen room. Resolves after the first attempt. */
  enter(): Promise<void> {
    return this.startStay('entering');
  }

  /** Returns to the room that the user was in before a reload, or that is open in another tab. */
  rejoin(): Promise<void> {
    return this.startStay('rejoining');
  }

  /** Called when the user wants to try again. Reconnects immediately, or rejoins if the stay has ended. */
  retry(): void {
    if (model.room.isJoining) this.stay?.tryAgain();
    else void this.rejoin();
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

  async leave(duration: LeaveDuration): Promise<void> {
    if (duration === 'for good') {
      if (hasNewestLines()) void notifications.cancelAll();
      void persistedStay.remove();
    }
    await this.endStay(() => model.resetRoom());
  }

  /** Cancels an entry. The room stays selected, so that the user can try again. */
  async cancelEntry(): Promise<void> {
    await this.endStay(() => changeJoinState({ type: 'entry canceled' }));
  }

  private async endStay(reset: () => void): Promise<void> {
    const { stay } = this;
    const { isOnMic, joinState } = model.room;
    const waitsForServer = wasInside(joinState);
    const leaving = stay?.leave();
    if (waitsForServer) await leaving;
    // The user may have entered again in the meantime, and that new stay must continue.
    if (this.stay !== stay) return;
    if (!isOnMic && !personalSettings.muteVoiceNoti) void playSound('del');
    this.stay = null;
    const closed = this.engine.close();
    reset();
    await closed;
  }
}

setRoomVoiceFactory((session) => new SessionVoice(session));

/** The app's only connection to a room. */
export const roomConnection = new RoomConnection(roomEngine);
