import { makeAutoObservable, observableRef } from 'mobx';
import type { CallMedia } from '../../media/call_media';
import type { LinkSignal } from '../../media/peer_link';
import type { Nickname } from '../../model/nicknames';
import type { CallChoices } from '../../model/room_state';
import { platform } from '../../platform/platform';
import { loadWithRetry } from '../../ui/load_with_retry';
import { signalPerson } from '../members/peers';
import type { CallIdentity } from './call_identity';

type CallPhase =
  /** There is no call. */
  'idle' | 'ringing' | 'connecting' | 'active' | 'reconnecting';

export interface CallPeer {
  readonly nameId: number;
  readonly nickname: Nickname;
}

/** What is known of a call when it begins. */
interface CallDetails {
  /** "" until the server has given it one. */
  readonly id: string;
  readonly peer: CallPeer;
  /** Whether the other one called. */
  readonly isIncoming: boolean;
  readonly isVideo: boolean;
}

const NO_CALL = {
  id: '',
  phase: 'idle' as CallPhase,
  peer: null as CallPeer | null,
  isIncoming: false,
  isVideo: false,
  /** In epoch milliseconds, 0 until the first connection. */
  connectedAt: 0,
  isMicMuted: false,
  /** The user doesn't hear the other one. */
  isSoundMuted: false,
  isCameraOff: false,
  media: null as CallMedia | null,
};

/** How many signals may wait for the call to be accepted. */
const MAX_EARLY_SIGNALS = 100;

const loadMedia = () => loadWithRetry(() => import('../../media/call_media'));

/**
 * The one private call that the user can have, observable. Its sound plays by itself, whatever is on
 * the screen: the streams hold only pictures.
 */
class CurrentCall {
  id = NO_CALL.id;
  phase = NO_CALL.phase;
  peer = NO_CALL.peer;
  isIncoming = NO_CALL.isIncoming;
  isVideo = NO_CALL.isVideo;
  connectedAt = NO_CALL.connectedAt;
  isMicMuted = NO_CALL.isMicMuted;
  isSoundMuted = NO_CALL.isSoundMuted;
  isCameraOff = NO_CALL.isCameraOff;
  /** The call that ended last on this device. */
  last: CallIdentity | null = null;
  /** Called when the device has taken the microphone away, and when the user wants it back. */
  onMicrophoneMissing: (() => void) | null = null;
  /** Called when it has taken the camera away, and has no other. */
  onCameraLost: (() => void) | null = null;
  private media = NO_CALL.media;
  /** What the other side sent before both had agreed. */
  private earlySignals: LinkSignal[] = [];
  private isReceiving = false;
  /** Another one for each call. */
  private callToken = {};

  constructor() {
    makeAutoObservable<CurrentCall, 'media' | 'earlySignals' | 'isReceiving' | 'callToken'>(this, {
      last: false,
      onMicrophoneMissing: false,
      onCameraLost: false,
      peer: observableRef,
      media: observableRef,
      earlySignals: false,
      isReceiving: false,
      callToken: false,
    });
  }

  /** Null until the server has named it. */
  get identity(): CallIdentity | null {
    return this.id && this.peer ? { callId: this.id, peer: this.peer } : null;
  }

  /** Who calls, until the user has answered. */
  get caller(): CallPeer | null {
    return this.isIncoming && this.phase === 'ringing' ? this.peer : null;
  }

  /** The own picture: the camera, or the screen while it is shared. */
  get localStream(): MediaStream | null {
    return this.media?.localStream ?? null;
  }

  get remoteStream(): MediaStream | null {
    return this.media?.remoteStream ?? null;
  }

  get isScreenShared(): boolean {
    return this.media?.isScreenShared ?? false;
  }

  /** Whether this device can share its screen: phones mostly can't. */
  get canShareScreen(): boolean {
    return this.isVideo && platform.liveMedia.canShareScreen;
  }

  /**
   * With whom the user talks, null before both have agreed. Whoever has just accepted speaks already,
   * though the other side doesn't hear it yet.
   */
  get talksWith(): CallPeer | null {
    return this.media || this.phase !== 'ringing' ? this.peer : null;
  }

  /** Whether the other one's voice comes over the call. */
  get isPeerHeard(): boolean {
    return this.media?.isVoiceComing ?? false;
  }

  muteMic(isMuted: boolean): void {
    this.isMicMuted = isMuted;
    this.media?.apply();
    if (!isMuted && this.media?.hasMicrophone === false) this.onMicrophoneMissing?.();
  }

  muteSound(isMuted: boolean): void {
    this.isSoundMuted = isMuted;
    this.media?.apply();
  }

  /**
   * Video calls only. A camera that could not be had when the call began is asked for again; rejects
   * when there is still none.
   */
  async turnCamera(isOn: boolean): Promise<void> {
    this.isCameraOff = !isOn;
    this.media?.apply();
    // Until both have agreed to talk it stays closed.
    if (isOn && this.media) await this.openCamera();
  }

  /** Changes between front and back; false when there is only one. */
  async flipCamera(): Promise<boolean> {
    return this.media?.flipCamera() ?? false;
  }

  /** Shows the screen in place of the camera, or ends that; false when the user showed nothing. */
  async shareScreen(isShared: boolean): Promise<boolean> {
    if (!isShared) {
      this.media?.stopScreen();
      return true;
    }
    if (!this.media) return false;
    return this.media.shareScreen().then(
      () => true,
      () => false,
    );
  }

  // The rest is for the session: screens call the functions of `calls.ts`.

  begin(details: CallDetails, choices: Partial<CallChoices> = {}): void {
    this.end();
    this.callToken = {};
    const { isMicMuted = false, isSoundMuted = false, isCameraOff = false } = choices;
    Object.assign(this, details, { phase: 'ringing', isMicMuted, isSoundMuted, isCameraOff });
    // The first word after "accept" should not wait for a download.
    void loadMedia();
  }

  /** The server knows the call by this id. */
  setId(id: string): void {
    this.id = id;
  }

  /** The guest who calls is there again, maybe under another id. */
  updatePeerId(nameId: number): void {
    if (this.peer && this.peer.nameId !== nameId) this.peer = { ...this.peer, nameId };
  }

  /**
   * One of the two has said that it is a video call. Whoever took it for a voice call is seen only when they want
   * to be.
   */
  becomeVideo(): void {
    if (this.isVideo) return;
    this.isVideo = true;
    this.isCameraOff = true;
  }

  // Nothing opens a device before the user has called and was accepted, or has accepted.

  /** Rejects when there is none to be had. */
  openMicrophone(): Promise<void> {
    return this.openDevice('openMicrophone', 'isMicMuted');
  }

  /** Rejects when there is none to be had. */
  openCamera(): Promise<void> {
    return this.openDevice('openCamera', 'isCameraOff');
  }

  closeDevices(): void {
    this.media?.close();
    this.media = null;
  }

  /** Both have agreed to talk. */
  async connect(): Promise<void> {
    if (this.phase === 'ringing') this.phase = 'connecting';
    const media = await this.createMedia();
    if (!media) return;
    media.connect();
    for (const signal of this.earlySignals.splice(0)) media.receive(signal);
    this.isReceiving = true;
  }

  /** One of the two has got its connection to the server back. */
  retry(): void {
    this.media?.retry();
  }

  receive(signal: LinkSignal): void {
    if (this.isReceiving) this.media?.receive(signal);
    else this.earlySignals = [...this.earlySignals.slice(1 - MAX_EARLY_SIGNALS), signal];
  }

  end(): void {
    this.last = this.identity ?? this.last;
    this.putDown();
  }

  /** It may go on in another page, and come back here. */
  putDown(): void {
    this.closeDevices();
    this.earlySignals = [];
    this.isReceiving = false;
    Object.assign(this, NO_CALL);
  }

  /** One that can't be had shows as switched off. */
  private async openDevice(
    method: 'openMicrophone' | 'openCamera',
    offField: 'isMicMuted' | 'isCameraOff',
  ): Promise<void> {
    const media = await this.createMedia();
    try {
      await media?.[method]();
    } catch (error) {
      this[offField] = true;
      throw error;
    }
  }

  /** Null when the call ended meanwhile. */
  private async createMedia(): Promise<CallMedia | null> {
    const { callToken } = this;
    const { CallMedia } = await loadMedia();
    if (this.callToken !== callToken || this.phase === 'idle') return null;
    this.media ??= new CallMedia(this, {
      isPolite: this.isIncoming,
      send: (signal) => this.send(signal),
      onChange: () => this.updatePhase(),
      onMicrophoneLost: () => this.onMicrophoneMissing?.(),
      onCameraLost: () => {
        this.isCameraOff = true;
        this.onCameraLost?.();
      },
    });
    return this.media;
  }

  private send(signal: LinkSignal): void {
    if (!this.peer) return;
    void signalPerson(this.peer, {
      ...signal,
      scope: 'call',
      media: this.isVideo ? 'video' : 'audio',
      callId: this.id,
    });
  }

  private updatePhase(): void {
    if (this.media?.isConnected) {
      this.phase = 'active';
      this.connectedAt ||= platform.clock.now();
    } else if (this.phase === 'active') {
      this.phase = 'reconnecting';
    }
  }
}

export const currentCall = new CurrentCall();
