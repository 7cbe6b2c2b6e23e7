import { makeAutoObservable, reaction } from 'mobx';
import { tr } from '../../../i18n/translations';
import { accessErrorKey, mediaAccess } from '../../../media/media_access';
import { model } from '../../../model/model';
import type { Timer } from '../../../platform/clock';
import { platform } from '../../../platform/platform';
import { failureText, type Outcome } from '../../../remote/outcome';
import { roomConnection } from '../../../session/connection/room_connection';
import { canRequestMic } from '../../../session/members/rights';
import { type Audibility, ownAudibility } from '../../../session/mic/audibility';
import {
  HEARD_LEVEL,
  type MicSpeaker,
  micQueue,
  micSeats,
  micSpeakers,
  type QueuedMember,
} from '../../../session/mic/mic_places';
import {
  giveUpMic,
  leaveMic,
  leaveSeat,
  requestMic,
  takeSeat,
} from '../../../session/mic/mic_requests';
import { micInputLevel } from '../../../session/mic/room_voice';
import type { Scope } from '../../../session/scope';
import { personalSettings } from '../../../settings/personal_settings';
import { pendingTasks } from '../../../ui/pending_tasks';
import { announceToScreenReader } from '../../../ui/screen_reader';
import { showFailure } from '../../../ui/snack_bars';

const LEVEL_STEP = 12;

/** Messages that explain why the user may not speak, by the room's talk policy. */
const DENIAL_MESSAGES = {
  everybody: 'mic_no_permission',
  members: 'mic_members_only',
  admins: 'mic_admins_only_msg',
  nobody: 'mic_disabled_owner_only',
  fourSeats: 'mic_no_permission',
} as const;

export const micDenialText = () => tr(DENIAL_MESSAGES[model.room.settings.talkPolicy]);

/** The state of the room's mic, as shown to the user, and the actions of the mic buttons. */
export class MicControl {
  /**
   * Whether the mic controls are visible while the user is on the mic, and whether the user opened
   * them or they opened automatically.
   */
  controls: 'hidden' | 'open by themselves' | 'opened by the user' = 'open by themselves';

  constructor() {
    makeAutoObservable(this);
  }

  startObserving(scope: Scope): void {
    scope.addCleanup(
      reaction(
        () => model.room.isOnMic,
        (isOnMic) => this.showControls(isOnMic),
      ),
    );
    this.leaveWhenTimeEnds(scope);
  }

  get isExpanded(): boolean {
    return this.controls !== 'hidden';
  }

  /** Whether one of the user's mic actions is in progress. No other one can start until it has finished. */
  get isBusy(): boolean {
    return pendingTasks.has(this);
  }

  /** Whether the room has four seats instead of one mic with a queue. */
  get hasFourSeats(): boolean {
    return model.room.settings.talkPolicy === 'fourSeats';
  }

  get speakers(): readonly MicSpeaker[] {
    return micSpeakers().filter(({ nickname }) => nickname !== '');
  }

  get seats(): readonly (MicSpeaker | undefined)[] {
    return micSeats().map((occupant) => (occupant?.nickname ? occupant : undefined));
  }

  get queue(): readonly QueuedMember[] {
    return micQueue().filter(({ nickname }) => nickname !== '');
  }

  /** The user's position in the queue, 0 for none. */
  get queuePosition(): number {
    if (model.room.isOnMic) return 0;
    return this.queue.find(({ isOwn }) => isOwn)?.position ?? 0;
  }

  /** The user's state at the room's mic. */
  get ownState(): 'off' | 'waiting' | Audibility['state'] {
    return ownAudibility()?.state ?? (this.queuePosition > 0 ? 'waiting' : 'off');
  }

  /**
   * How loudly the user is speaking, from 0 to 100. Rounded down to large steps, since each change
   * causes a render.
   */
  get micInputLevel(): number {
    if (this.ownState !== 'heard') return 0;
    return LEVEL_STEP * Math.floor(micInputLevel() / LEVEL_STEP);
  }

  get isOwnVoiceHeard(): boolean {
    return this.ownState === 'heard' && micInputLevel() >= HEARD_LEVEL;
  }

  /** Requests the mic or a place in the queue for it. If the user already has either, gives it up. */
  toggleMic(): Promise<void> {
    return this.runAction(async () => {
      if (this.ownState !== 'off') {
        await this.leave();
      } else if (canRequestMic() && model.room.handRaiseLocked) {
        showFailure(tr('error'), tr('mic_raise_locked'));
      } else {
        await this.requestPlace(requestMic);
      }
    });
  }

  /** Takes a seat, from 0 to 3, or leaves it if it is already the user's. */
  toggleSeat(seat: number): Promise<void> {
    return this.runAction(async () => {
      const occupant = this.seats[seat];
      if (occupant?.isOwn) {
        await this.leave((roomNumber) => leaveSeat(roomNumber, seat + 1));
      } else if (occupant) {
        showFailure(tr('error'), tr('seat_taken'));
        void roomConnection.syncPresence(true);
      } else if (model.room.isOnMic) {
        showFailure(tr('error'), tr('you_are_on_mic'));
      } else {
        await this.requestPlace((roomNumber) => takeSeat(roomNumber, seat + 1));
      }
    });
  }

  leaveMic(): Promise<void> {
    return this.runAction(() => this.leave());
  }

  setExpanded(expanded: boolean): void {
    this.controls = expanded ? 'opened by the user' : 'hidden';
  }

  private runAction(action: () => Promise<void>): Promise<void> {
    return pendingTasks.run(this, action);
  }

  private async leave(request = leaveMic): Promise<void> {
    // Announced only if the user ends the turn themselves. Otherwise, a line in the chat announces
    // its end.
    if (model.room.isOnMic) announceToScreenReader(tr('mic_lowered'));
    await request(model.room.number);
    void roomConnection.syncPresence(true);
  }

  /** Requests a place at the mic, if the user may speak and the device has a working microphone. */
  private async requestPlace(request: (roomNumber: string) => Promise<Outcome>): Promise<void> {
    const { room } = model;
    if (!canRequestMic()) return showFailure(tr('error'), micDenialText());
    const refusal = await mediaAccess.ensureMicrophone().then(
      () => null,
      (failure) => accessErrorKey('microphone', failure),
    );
    if (model.room !== room) return;
    if (refusal) return showFailure(tr('error'), tr(refusal));
    const outcome = await request(room.number);
    if (outcome.status === 'done' || model.room !== room) return;
    showFailure(tr('error'), failureText(outcome));
  }

  private showControls(isOnMic: boolean): void {
    if (!isOnMic) return;
    // A user whose turn starts muted needs the controls to unmute.
    const isHidden = personalSettings.hideMicControlsOnAcquire && !model.room.isOwnMicMuted;
    this.controls = isHidden ? 'hidden' : 'open by themselves';
  }

  /**
   * Ends the user's turn when their time is up. Needed only for servers that don't report the number
   * of mic places, because these servers don't end turns themselves.
   */
  private leaveWhenTimeEnds(scope: Scope): void {
    let timer: Timer | null = null;
    const ownTurnEnd = () => {
      const [speaker] = this.speakers;
      const isCounted = this.hasFourSeats || model.room.seatCount > 0;
      return !isCounted && speaker?.isOwn ? speaker.endsAt : null;
    };
    const startTimer = (endsAt: number | null) => {
      timer?.cancel();
      if (endsAt === null) return;
      timer = scope.after(endsAt - platform.clock.now(), () => {
        void giveUpMic('system_mic_time_expired');
      });
    };
    scope.addCleanup(reaction(ownTurnEnd, startTimer, { fireImmediately: true }));
  }
}
