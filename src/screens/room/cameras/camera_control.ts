import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { tr } from '../../../i18n/translations';
import { accessRefusal } from '../../../media/media_access';
import type { Member } from '../../../model/members';
import { model } from '../../../model/model';
import { failureWords } from '../../../remote/outcome';
import {
  type CameraStart,
  flipCamera,
  isOwnCameraLive,
  startCamera,
  stopCamera,
} from '../../../session/cameras/own_camera';
import {
  answerWatchRequest,
  endWatching,
  WATCH_REFUSALS,
  type WatchRequest,
  watchCamera,
  watchOf,
} from '../../../session/cameras/watching';
import { canShowCamera, canWatchCameras } from '../../../session/members/rights';
import { isOwnMember } from '../../../session/own_member';
import type { Scope } from '../../../session/scope';
import { showFailure } from '../../../ui/snack_bars';

const DENIED = {
  everybody: 'camera_no_permission',
  members: 'camera_members_only',
  admins: 'camera_admins_only_msg',
  nobody: 'camera_disabled_owner_only',
} as const;

/** What the user does with cameras: the own one, and the one that they watch. */
export class CameraControl {
  /** Name id of whom the user wants to see, 0 for nobody. */
  private wantedNameId = 0;
  /** Switches the own camera on; null when that is over, or taken back. */
  private starting: Promise<CameraStart> | null = null;
  private isAsking = false;

  constructor() {
    makeAutoObservable<CameraControl, 'starting'>(this, { starting: observableRef });
  }

  open(scope: Scope): void {
    scope.own(
      reaction(
        () => this.isWatchOver,
        (isOver) => isOver && this.endWatch(),
      ),
    );
  }

  /** The member whose camera the window shows, 0 for none. */
  get watchedNameId(): number {
    return model.room.members.watchedMember(this.wantedNameId) ? this.wantedNameId : 0;
  }

  /** From the first tap on, so that it can be taken back at once. */
  get isOwnCameraOn(): boolean {
    return this.starting !== null || isOwnCameraLive();
  }

  /** Changes between front and back. */
  async flip(): Promise<void> {
    await flipCamera();
  }

  async toggleCamera(): Promise<void> {
    if (this.isOwnCameraOn) {
      this.starting = null;
      await stopCamera();
    } else {
      await this.start();
    }
  }

  /** Asks the member to see their camera; what was watched before is over. */
  async watch({ nameId, nickname }: Member): Promise<void> {
    // Who was refused may ask again.
    const isWatched = nameId === this.wantedNameId && watchOf(nameId)?.status !== 'ended';
    if (isOwnMember(nameId, nickname) || isWatched) return;
    if (!canWatchCameras()) {
      showFailure(tr('error'), tr(WATCH_REFUSALS[model.room.settings.cameraViewPolicy]));
      return;
    }
    this.endWatch();
    this.wantedNameId = nameId;
    this.isAsking = true;
    await watchCamera(nameId);
    if (this.wantedNameId === nameId) this.isAsking = false;
  }

  endWatch(): void {
    if (this.wantedNameId) endWatching(this.wantedNameId);
    this.wantedNameId = 0;
    this.isAsking = false;
  }

  /** Lets somebody see the own camera, which that turns on, or not. */
  async answer({ requestId }: WatchRequest, isAccepted: boolean): Promise<void> {
    const outcome = await answerWatchRequest(requestId, isAccepted);
    if (outcome.status !== 'done') showFailure(tr('error'), failureWords(outcome));
  }

  private async start(): Promise<void> {
    const starting = startCamera();
    this.starting = starting;
    const outcome = await starting;
    // Who switched it off meanwhile wants to hear nothing of it.
    if (this.starting !== starting) return;
    this.starting = null;
    if (outcome instanceof Error) showFailure(tr('error'), tr(accessRefusal('camera', outcome)));
    if (outcome === 'refused' && !canShowCamera())
      showFailure(tr('error'), tr(DENIED[model.room.settings.cameraPolicy]));
    if (outcome === 'failed') showFailure(tr('error'), tr('camera_action_failed'));
  }

  /** The member has left the room, or there is nothing more to see and nothing to read. */
  private get isWatchOver(): boolean {
    if (!this.wantedNameId) return false;
    const watch = watchOf(this.wantedNameId);
    // Whose picture still comes has only lost the server, and may be back in a moment.
    if (!this.watchedNameId && watch?.status !== 'live') return true;
    return watch ? watch.status === 'ended' && !watch.wasRefused : !this.isAsking;
  }
}
