import { makeAutoObservable, observableRef, reaction } from 'mobx';
import { tr } from '../../../i18n/translations';
import { accessErrorKey } from '../../../media/media_access';
import type { Member } from '../../../model/members';
import { model } from '../../../model/model';
import { failureText } from '../../../remote/outcome';
import {
  type CameraStartResult,
  flipCamera,
  isOwnCameraLive,
  startCamera,
  stopCamera,
} from '../../../session/cameras/own_camera';
import {
  requestCameraView,
  stopWatching,
  WATCH_REFUSALS,
  watchOf,
} from '../../../session/cameras/own_watches';
import { answerWatchRequest, type WatchRequest } from '../../../session/cameras/viewers';
import { canShowCamera, canWatchCameras } from '../../../session/members/rights';
import { isOwnMember } from '../../../session/own_member';
import type { Scope } from '../../../session/scope';
import { announceToScreenReader } from '../../../ui/screen_reader';
import { showFailure } from '../../../ui/snack_bars';

const DENIAL_MESSAGES = {
  everybody: 'camera_no_permission',
  members: 'camera_members_only',
  admins: 'camera_admins_only_msg',
  nobody: 'camera_disabled_owner_only',
} as const;

/** Controls the user's own camera, and lets them watch another member's. */
export class CameraControl {
  /** The member whose camera the user wants to see. */
  private requestedMember: Member | null = null;
  /** Pending while the user's camera is starting; null if it isn't starting, or if the start was canceled. */
  private pendingStart: Promise<CameraStartResult> | null = null;
  private isRequesting = false;

  constructor() {
    makeAutoObservable<CameraControl, 'pendingStart' | 'requestedMember'>(this, {
      pendingStart: observableRef,
      requestedMember: observableRef,
    });
  }

  startObserving(scope: Scope): void {
    scope.addCleanup(
      reaction(
        () => this.isWatchOver,
        (isOver) => isOver && this.endWatch(),
      ),
    );
  }

  /** The member whose camera is shown. They may have left the room while their video is still arriving. */
  get watchedMember(): Member | null {
    const { requestedMember } = this;
    if (!requestedMember) return null;
    const isLive = watchOf(requestedMember.nameId)?.status === 'live';
    return model.room.members.find(requestedMember.nameId) ?? (isLive ? requestedMember : null);
  }

  /**
   * True as soon as the user has tapped the button, so that they can switch the camera off again
   * while it is starting.
   */
  get isOwnCameraOn(): boolean {
    return this.pendingStart !== null || isOwnCameraLive();
  }

  /** Switches between the front and back cameras. */
  async flip(): Promise<void> {
    await flipCamera();
  }

  async toggleCamera(): Promise<void> {
    if (this.isOwnCameraOn) {
      this.pendingStart = null;
      announceToScreenReader(tr('camera_off_short'));
      await stopCamera();
    } else {
      await this.start();
    }
  }

  /** Asks to watch the member's camera, and stops watching the previous one. */
  async watch(member: Member): Promise<void> {
    const { nameId, nickname } = member;
    // After a refusal, the user can ask again.
    const isWatched =
      nameId === this.requestedMember?.nameId && watchOf(nameId)?.status !== 'ended';
    if (isOwnMember(nameId, nickname) || isWatched) return;
    if (!canWatchCameras()) {
      showFailure(tr('error'), tr(WATCH_REFUSALS[model.room.settings.cameraViewPolicy]));
      return;
    }
    this.endWatch();
    this.requestedMember = member;
    this.isRequesting = true;
    await requestCameraView(nameId);
    if (this.requestedMember === member) this.isRequesting = false;
  }

  endWatch(): void {
    if (this.requestedMember) stopWatching(this.requestedMember.nameId);
    this.requestedMember = null;
    this.isRequesting = false;
  }

  /** Accepts or rejects a request to see the user's camera. */
  async answerRequest({ requestId }: WatchRequest, isAccepted: boolean): Promise<void> {
    const outcome = await answerWatchRequest(requestId, isAccepted);
    if (outcome.status !== 'done') showFailure(tr('error'), failureText(outcome));
  }

  private async start(): Promise<void> {
    const pendingStart = startCamera();
    this.pendingStart = pendingStart;
    const outcome = await pendingStart;
    // Shows no message about the start if the user has switched the camera off in the meantime.
    if (this.pendingStart !== pendingStart) return;
    this.pendingStart = null;
    if (outcome === 'on') announceToScreenReader(tr('camera_enabled'));
    if (outcome instanceof Error) showFailure(tr('error'), tr(accessErrorKey('camera', outcome)));
    if (outcome === 'refused' && !canShowCamera())
      showFailure(tr('error'), tr(DENIAL_MESSAGES[model.room.settings.cameraPolicy]));
    if (outcome === 'failed') showFailure(tr('error'), tr('camera_action_failed'));
  }

  /**
   * Whether the window can close, because the member has left the room or there is neither a video
   * nor a refusal to show.
   */
  private get isWatchOver(): boolean {
    if (!this.requestedMember) return false;
    if (!this.watchedMember) return true;
    const watch = watchOf(this.requestedMember.nameId);
    return watch ? watch.status === 'ended' && !watch.wasRefused : !this.isRequesting;
  }
}
