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
  /** "" until the server has assigned one. */
  readonly id: string;
  readonly peer: CallPeer;
  /** Whether the other side is the caller. */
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
  /** The user has muted the other side. */
  isSoundMuted: false,
  isCameraOff: false,
  media: null as CallMedia | null,
};

/** How many signals are kept until the call is accepted. */
const MAX_EARLY_SIGNALS = 100;

const loadMedia = () => loadWithRetry(() => import('../../media/call_media'));

/**
 * The private call of the user, observable; there is only one at a time. Its sound plays whatever
 * screen is open: the streams contain only video.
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
  lastCall: CallIdentity | null = null;
  /** Called when the device has taken away the microphone, and when the user unmutes without having one. */
  onMicrophoneMissing: (() => void) | null = null;
  /** Called when the device has taken away the camera and has no other. */
  onCameraLost: (() => void) | null = null;
  private media = NO_CALL.media;
  /** Signals that the other side sent before both had accepted. */
  private earlySignals: LinkSignal[] = [];
  private isReceiving = false;
  /** A new object for each call. */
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

  /** The other side of an incoming call, until the user has answered it. */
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
   * Whom the user talks to; null until both have accepted. A user who has just accepted already
   * speaks, although the other side can't hear it yet.
   */
  get talkingTo(): CallPeer | null {
    return this.media || this.phase !== 'ringing' ? this.peer : null;
  }

  /** Whether the other side's voice arrives over the call. */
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
   * For video calls only. If there was no camera when the call began, requests it again; rejects if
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

  /** Shares the screen instead of the camera, or stops sharing; false if the user has chosen no screen. */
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
    // The first words after accepting must not have to wait for a download.
    void loadMedia();
  }

  setId(id: string): void {
    this.id = id;
  }

  /** A guest who calls has reconnected, maybe with another id. */
  updatePeerId(nameId: number): void {
    if (this.peer && this.peer.nameId !== nameId) this.peer = { ...this.peer, nameId };
  }

  /**
   * Turns a voice call into a video call, because one side has said that it is one. The user's
   * camera stays off until they switch it on.
   */
  becomeVideo(): void {
    if (this.isVideo) return;
    this.isVideo = true;
    this.isCameraOff = true;
  }

  // No device is opened before both sides have accepted the call.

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

  /** Starts to connect, since both sides have accepted. */
  async connect(): Promise<void> {
    if (this.phase === 'ringing') this.phase = 'connecting';
    const media = await this.createMedia();
    if (!media) return;
    media.connect();
    for (const signal of this.earlySignals.splice(0)) media.receive(signal);
    this.isReceiving = true;
  }

  /** Tries to reconnect, because one side has its connection to the server back. */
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

  /** Clears the call without counting it as ended: it may continue on another page, and return to this one. */
  release(): void {
    this.closeDevices();
    this.earlySignals = [];
    this.isReceiving = false;
    Object.assign(this, NO_CALL);
  }

  /** A device that can't be opened is shown as switched off. */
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
