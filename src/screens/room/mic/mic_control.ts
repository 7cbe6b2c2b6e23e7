import { makeAutoObservable, reaction } from 'mobx';
import { spelledOut, type TranslationKey } from '../../../i18n/translations';
import { KestroMediaPermissionService } from '../../../media/kestro_media_permission_service';
import { model } from '../../../model/model';
import type { Timer } from '../../../platform/clock';
import { platform } from '../../../platform/platform';
import { KestroV2RoomBridge } from '../../../session/kestro_v2_room_bridge';
import {
  type MicSpeaker,
  type MicWaiting,
  micQueue,
  micSeats,
  micSpeakers,
} from '../../../session/mic_places';
import type { Scope } from '../../../session/scope';
import { SocketServiceV2 } from '../../../session/socket_service';
import { GeneralSetCtrl } from '../../../settings/general_set_ctrl';
import { integerOf } from '../../../text/lenient';
import { CustomSnackBar } from '../../../ui/custom_snack_bar';

const LEVEL_STEP = 25;

const DENIED: Readonly<Record<number, TranslationKey>> = {
  1: 'mic_members_only',
  2: 'mic_admins_only_msg',
  3: 'mic_disabled_owner_only',
};

const SEAT_TAKEN = {
  ar: 'هذا المقعد مشغول، اختر مقعداً فارغاً',
  en: 'This seat is taken, choose an empty one',
  fr: 'Cette place est prise, choisissez une place libre',
};

const ALL_SEATS_TAKEN = {
  ar: 'جميع المقاعد مشغولة',
  en: 'All seats are occupied',
  fr: 'Toutes les places sont occupées',
};

/** How the user stands with the room's mic. */
type OwnMicState = 'off' | 'waiting' | 'live' | 'muted';

/** The room's mic as the user sees it, and what they can do with it. */
export class MicControl {
  /** The user wants to see the controls while on the mic. */
  micFloatExpanded = true;
  /** Something that the user did at the mic is still on its way; nothing else starts meanwhile. */
  micActionBusy = false;

  constructor() {
    makeAutoObservable(this);
  }

  open(scope: Scope): void {
    scope.own(
      reaction(
        () => this.selfOnMic,
        (isOnMic) => this.showControls(isOnMic),
      ),
    );
    this.leaveInTime(scope);
  }

  /** The room has four seats in place of one mic with a queue. */
  get isFourMicMode(): boolean {
    return this.talkMode === 4;
  }

  /** 0 everybody may talk, 1 members, 2 admins, 3 nobody, 4 everybody on four seats. */
  get talkMode(): number {
    return integerOf(model.room.Room_talk_setting);
  }

  get speakers(): readonly MicSpeaker[] {
    model.room.members.watched();
    return micSpeakers().filter(({ nickname }) => nickname !== '');
  }

  get seats(): readonly (MicSpeaker | undefined)[] {
    model.room.members.watched();
    return micSeats();
  }

  get queue(): readonly MicWaiting[] {
    model.room.members.watched();
    return micQueue().filter(({ nickname }) => nickname !== '');
  }

  /** Also while only the phone knows it: an open microphone is never hidden. */
  get selfOnMic(): boolean {
    model.room.members.watched();
    return KestroV2RoomBridge.localMicSessionActive();
  }

  /** The user's place in the queue, 0 for none. */
  get queuePosition(): number {
    if (this.selfOnMic) return 0;
    return this.queue.find(({ isOwn }) => isOwn)?.position ?? 0;
  }

  get ownState(): OwnMicState {
    if (this.selfOnMic) return model.room.localMicSelfMuted ? 'muted' : 'live';
    return this.queuePosition > 0 ? 'waiting' : 'off';
  }

  /** How loud the user speaks, from 0 to 100. In few steps, since each is drawn while they speak. */
  get micInputLevel(): number {
    if (this.ownState !== 'live') return 0;
    return LEVEL_STEP * Math.round(KestroV2RoomBridge.roomMicInputLevel() / LEVEL_STEP);
  }

  get canRequestMicByRole(): boolean {
    const rank = integerOf(model.room.MyRank);
    if (rank >= 10) return true;
    return this.talkMode === 3 ? false : ![1, 2].includes(this.talkMode) || rank >= this.talkMode;
  }

  /** Takes the mic or a place in the queue for it; gives back what the user has of it. */
  toggleRaiseHandOrMic(): Promise<void> {
    return this.act(async () => {
      if (this.isFourMicMode) {
        const own = this.seats.findIndex((sitter) => sitter?.isOwn);
        await this.toggleSeat(own >= 0 ? own : this.seats.indexOf(undefined));
      } else if (this.ownState !== 'off') {
        await this.leave();
      } else if (this.canRequestMicByRole && model.room.HandRaiseLocked) {
        refuse('mic_raise_locked');
      } else {
        await this.ask((roomNo) => KestroV2RoomBridge.micRequest(roomNo));
      }
    });
  }

  /** Sits down on a seat, 0 to 3, or stands up from it. */
  toggleFourMicSeat(seat: number): Promise<void> {
    return this.act(() => this.toggleSeat(seat));
  }

  leaveMicNow(): Promise<void> {
    return this.act(() => this.leave());
  }

  setMicFloatExpanded(expanded: boolean): void {
    this.micFloatExpanded = expanded;
  }

  /** One thing at a time: a second tap while the first is on its way does nothing. */
  private async act(action: () => Promise<void>): Promise<void> {
    if (this.micActionBusy) return;
    this.micActionBusy = true;
    try {
      await action();
    } finally {
      this.micActionBusy = false;
    }
  }

  private async toggleSeat(seat: number): Promise<void> {
    const sitter = this.seats[seat];
    if (sitter?.isOwn) {
      await KestroV2RoomBridge.micSeatLeave(model.room.RoomNo, seat + 1);
    } else if (sitter || seat < 0) {
      refuse(spelledOut(seat < 0 ? ALL_SEATS_TAKEN : SEAT_TAKEN));
      void SocketServiceV2.syncRoomPresence(true);
    } else if (this.selfOnMic) {
      refuse('you_are_on_mic');
    } else {
      await this.ask((roomNo) => KestroV2RoomBridge.micSeatClaim(roomNo, seat + 1));
    }
  }

  private async leave(): Promise<void> {
    await KestroV2RoomBridge.micLeave(model.room.RoomNo);
    void SocketServiceV2.syncRoomPresence(true);
  }

  /** Asks the server for a place to speak from, once the user may and can speak. */
  private async ask(request: (roomNo: string) => Promise<boolean>): Promise<void> {
    const { room } = model;
    if (!this.canRequestMicByRole) return refuse(this.micPolicyDeniedMessage);
    const hasMicrophone = await KestroMediaPermissionService.ensureMicrophone();
    if (model.room !== room) return;
    if (!hasMicrophone) return refuse('mic_permission_required');
    if (!(await request(room.RoomNo)) && model.room === room) refuse('mic_action_failed');
  }

  private get micPolicyDeniedMessage(): TranslationKey {
    return DENIED[this.talkMode] ?? 'mic_no_permission';
  }

  private showControls(isOnMic: boolean): void {
    if (isOnMic) this.micFloatExpanded = !GeneralSetCtrl.hideMicControlsOnAcquireEnabled();
  }

  /** A server that counts no mic places doesn't end the turns either. */
  private leaveInTime(scope: Scope): void {
    let timer: Timer | null = null;
    const ownEnd = () => {
      const [speaker] = this.speakers;
      return model.room.MicSlots <= 0 && speaker?.isOwn ? speaker.endsAt : null;
    };
    const wait = (endsAt: number | null) => {
      timer?.cancel();
      if (endsAt === null) return;
      timer = scope.after(endsAt - platform.clock.now(), () => {
        void KestroV2RoomBridge.micLeave(model.room.RoomNo);
      });
    };
    scope.own(reaction(ownEnd, wait, { fireImmediately: true }));
  }
}

function refuse(reason: string): void {
  CustomSnackBar.customSnackBarError(reason);
}
