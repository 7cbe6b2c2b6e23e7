import { makeAutoObservable, observableRef } from 'mobx';

export type CallPhase =
  /** There is no call. */
  'idle' | 'ringing' | 'connecting' | 'active' | 'reconnecting';

export interface CallPeer {
  readonly nameId: number;
  readonly nickname: string;
}

/**
 * The one private call that the user can have, observable. Its sound plays by itself, whatever is on
 * the screen: the streams hold only pictures.
 */
class CurrentCall {
  phase: CallPhase = 'idle';
  peer: CallPeer | null = null;
  /** Whether the other one called. */
  isIncoming = false;
  isVideo = false;
  /** In epoch milliseconds, 0 until the first connection. */
  connectedAt = 0;
  isMicMuted = false;
  /** The user doesn't hear the other one. */
  isSoundMuted = false;
  isCameraOff = false;
  isScreenShared = false;
  /** The own picture: the camera, or the screen while it is shared. */
  localStream: MediaStream | null = null;
  remoteStream: MediaStream | null = null;

  constructor() {
    makeAutoObservable(this, {
      peer: observableRef,
      localStream: observableRef,
      remoteStream: observableRef,
    });
  }

  muteMic(_isMuted: boolean): void {}

  muteSound(_isMuted: boolean): void {}

  /** Video calls only. */
  turnCamera(_isOn: boolean): void {}

  /** Changes between front and back; false when there is only one. */
  async flipCamera(): Promise<boolean> {
    return false;
  }

  /** Shows the screen in place of the camera, or ends that; false when the device didn't let us. */
  async shareScreen(_isShared: boolean): Promise<boolean> {
    return false;
  }

  /** Whether this device can share its screen: phones mostly can't. */
  get canShareScreen(): boolean {
    return false;
  }
}

export const currentCall = new CurrentCall();
