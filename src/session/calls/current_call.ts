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

/** What is known about a call when it begins. */
interface CallDetails {
  /** "" until the server has assigned an id. */
  readonly id: string;
  readonly peer: CallPeer;
  /** Whether the other person is the caller. */
  readonly isIncoming: boolean;
  readonly isVideo: boolean;
}

const NO_CALL = {
  id: '',
  phase: 'idle' as CallPhase,
  peer: null as CallPeer | null,
  isIncoming: false,
  isVideo: false,
  /** In epoch milliseconds; 0 until the two phones have connected. */
  connectedAt: 0,
  isMicMuted: false,
  /** Whether the user has muted the other person. */
  isSoundMuted: false,
  isCameraOff: false,
  media: null as CallMedia | null,
};

/** How many signals are kept until the call is accepted. */
const MAX_EARLY_SIGNALS = 100;

const loadMedia = () => loadWithRetry(() => import('../../media/call_media'));

/**
 * The user's private call, observable. There is only one at a time. The streams contain only video: the
 * sound keeps playing whatever screen is open.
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
  /** The last call that ended on this device. */
  lastCall: CallIdentity | null = null;
  /** Called when the microphone is no longer available, and when the user unmutes without having one. */
  onMicrophoneMissing: (() => void) | null = null;
  /** Called when the camera is no longer available and the device has no other. */
  onCameraLost: (() => void) | null = null;
  private media = NO_CALL.media;
  /** Signals that arrived from the other phone before both users had accepted the call. */
  private earlySignals: LinkSignal[] = [];
  private isReceiving = false;
  /** Replaced for each call, so that asynchronous code can tell whether its call has ended. */
  private callToken = {};

  constructor() {
    makeAutoObservable<CurrentCall, 'media' | 'earlySignals' | 'isReceiving' | 'callToken'>(this, {
      lastCall: false,
      onMicrophoneMissing: false,
      onCameraLost: false,
      peer: observableRef,
      media: observableRef,
      earlySignals: false,
      isReceiving: false,
      callToken: false,
    });
  }

  /** Null until the server has assigned an id. */
  get identity(): CallIdentity | null {
    return this.id && this.peer ? { callId: this.id, peer: this.peer } : null;
  }

  /** The caller, while an incoming call is ringing. */
  get caller(): CallPeer | null {
    return this.isIncoming && this.phase === 'ringing' ? this.peer : null;
  }

  /** The user's own video: the camera, or the screen while it is shared. */
  get localStream(): MediaStream | null {
    return this.media?.localStream ?? null;
  }

  get remoteStream(): MediaStream | null {
    return this.media?.remoteStream ?? null;
  }

  get isScreenShared(): boolean {
    return this.media?.isScreenShared ?? false;
  }

  /** Whether the user can share the screen in this call, which most phones don't support. */
  get canShareScreen(): boolean {
    return this.isVideo && platform.liveMedia.canShareScreen;
  }

  /**
   * The person the user is talking to; null while the call is ringing. Set as soon as the user accepts
   * the call: they already speak, although the other person can't hear it yet.
   */
  get talkingTo(): CallPeer | null {
    return this.media || this.phase !== 'ringing' ? this.peer : null;
  }

  /** Whether the other person's voice arrives over the call. */
  get isPeerHeard(): boolean {
    return this.media?.isVoiceArriving ?? false;
  }

  setMicMuted(isMuted: boolean): void {
    this.isMicMuted = isMuted;
    this.media?.apply();
    if (!isMuted && this.media?.hasMicrophone === false) this.onMicrophoneMissing?.();
  }

  setSoundMuted(isMuted: boolean): void {
    this.isSoundMuted = isMuted;
    this.media?.apply();
  }

  /**
   * For video calls only. If no camera was available when the call began, tries again, and rejects if
   * there still is none.
   */
  async setCameraOn(isOn: boolean): Promise<void> {
    this.isCameraOff = !isOn;
    this.media?.apply();
    // The camera stays closed until both sides have accepted.
    if (isOn && this.media) await this.openCamera();
  }

  /** Switches between the front and back cameras; false if there is only one. */
  async flipCamera(): Promise<boolean> {
    return this.media?.flipCamera() ?? false;
  }

  /**
   * Shares the screen instead of the camera, or stops sharing. Resolves with false if no screen was
   * chosen.
   */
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

  // The following methods are for the session: screens call the functions in `calls.ts`.

  begin(details: CallDetails, choices: Partial<CallChoices> = {}): void {
    this.end();
    this.callToken = {};
    const { isMicMuted = false, isSoundMuted = false, isCameraOff = false } = choices;
    Object.assign(this, details, { phase: 'ringing', isMicMuted, isSoundMuted, isCameraOff });
    // Loads the code while the call rings, so that the first words don't have to wait for a download.
    void loadMedia();
  }

  setId(id: string): void {
    this.id = id;
  }

  /** Called when a guest who is calling has reconnected, maybe with another id. */
  updatePeerId(nameId: number): void {
    if (this.peer && this.peer.nameId !== nameId) this.peer = { ...this.peer, nameId };
  }

  /**
   * Turns a voice call into a video call, because the server or the other phone reports it as one. The
   * user's camera stays off until they switch it on.
   */
  becomeVideo(): void {
    if (this.isVideo) return;
    this.isVideo = true;
    this.isCameraOff = true;
  }

  // The microphone and camera must not be opened until the call is accepted.

  /** Rejects if no microphone can be opened. */
  openMicrophone(): Promise<void> {
    return this.openDevice('openMicrophone', 'isMicMuted');
  }

  /** Rejects if no camera can be opened. */
  openCamera(): Promise<void> {
    return this.openDevice('openCamera', 'isCameraOff');
  }

  closeDevices(): void {
    this.media?.close();
    this.media = null;
  }

  /** Connects to the other phone. Called once both sides have accepted the call. */
  async connect(): Promise<void> {
    if (this.phase === 'ringing') this.phase = 'connecting';
    const media = await this.createMedia();
    if (!media) return;
    media.connect();
    for (const signal of this.earlySignals.splice(0)) media.receive(signal);
    this.isReceiving = true;
  }

  /** Tries to reconnect to the other phone, after either of them has reconnected to the server. */
  retry(): void {
    this.media?.retry();
  }

  receive(signal: LinkSignal): void {
    if (this.isReceiving) this.media?.receive(signal);
    else this.earlySignals = [...this.earlySignals.slice(1 - MAX_EARLY_SIGNALS), signal];
  }

  end(): void {
    this.lastCall = this.identity ?? this.lastCall;
    this.release();
  }

  /**
   * Clears the call without marking it as ended, since it may continue on another page and return to
   * this one.
   */
  release(): void {
    this.closeDevices();
    this.earlySignals = [];
    this.isReceiving = false;
    Object.assign(this, NO_CALL);
  }

  /** If the device can't be opened, it is shown as switched off. */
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

  /** Returns null if the call has ended in the meantime. */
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
