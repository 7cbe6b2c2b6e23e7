import { makeAutoObservable, observableRef } from 'mobx';
import type { Timer } from '../platform/clock';
import type { VoicePlayer } from '../platform/live_sound';
import { platform } from '../platform/platform';
import { Camera, stopStream } from './camera';
import { IncomingVoice } from './incoming_voice';
import { Microphone } from './microphone';
import { type LinkSignal, PeerLink, type TrackKind } from './peer_link';
import { type RemoteVideo, visibleVideo } from './remote_media';

const CHECK_INTERVAL_MS = 250;

/** The user's choices for the call. */
interface CallChoices {
  readonly isVideo: boolean;
  readonly isIncoming: boolean;
  readonly isMicMuted: boolean;
  readonly isSoundMuted: boolean;
  readonly isCameraOff: boolean;
}

interface CallEvents {
  /** Whether this phone yields if both phones send an offer at the same time. */
  readonly isPolite: boolean;
  send(signal: LinkSignal): void;
  /** Called when the link may have been connected or lost. */
  onChange(): void;
  onMicrophoneLost(): void;
  onCameraLost(): void;
}

/** The microphone, the camera and the link of one private call. Observable, except where noted. */
export class CallMedia {
  /** Whether the other side's voice is arriving. It isn't if they have muted themselves or the link is lost. */
  isVoiceArriving = false;
  private sharedScreen: MediaStream | null = null;
  private remoteVideo: RemoteVideo | null = null;
  private readonly camera = new Camera(
    () => this.apply(),
    () => this.events.onCameraLost(),
  );
  private readonly microphone: Microphone;
  private remoteVoice: { readonly incoming: IncomingVoice; readonly player: VoicePlayer } | null =
    null;
  private checkTimer: Timer | null = null;
  private link: PeerLink | null = null;
  private isClosed = false;

  constructor(
    private readonly choices: CallChoices,
    private readonly events: CallEvents,
  ) {
    this.microphone = new Microphone(events.onMicrophoneLost);
    makeAutoObservable<
      CallMedia,
      | 'sharedScreen'
      | 'remoteVideo'
      | 'microphone'
      | 'remoteVoice'
      | 'checkTimer'
      | 'link'
      | 'isClosed'
      | 'choices'
      | 'events'
    >(this, {
      sharedScreen: observableRef,
      remoteVideo: observableRef,
      microphone: false,
      remoteVoice: false,
      checkTimer: false,
      link: false,
      isConnected: false,
      hasMicrophone: false,
      isClosed: false,
      choices: false,
      events: false,
    });
  }

  get localStream(): MediaStream | null {
    return this.sharedScreen ?? this.camera.stream;
  }

  get remoteStream(): MediaStream | null {
    return this.remoteVideo?.stream ?? null;
  }

  get isScreenShared(): boolean {
    return this.sharedScreen !== null;
  }

  /** Whether the two phones are connected. Not observable: `onChange` reports changes. */
  get isConnected(): boolean {
    return this.link?.isConnected ?? false;
  }

  /** Whether the microphone is open, muted or not, or is being opened. Not observable. */
  get hasMicrophone(): boolean {
    return this.microphone.isOn;
  }

  /** Opens the microphone. Rejects if none is available or the user denies access. */
  async openMicrophone(): Promise<void> {
    await this.microphone.open();
    this.apply();
  }

  /** Opens the camera. Rejects if this fails; the call then continues as a voice call. */
  async openCamera(): Promise<void> {
    await this.camera.open();
    this.apply();
  }

  /** Connects the two phones, whether or not the microphone and camera are open yet. */
  connect(): void {
    const { choices } = this;
    this.link ??= new PeerLink({
      get kinds(): readonly TrackKind[] {
        return choices.isVideo ? ['audio', 'video'] : ['audio'];
      },
      isPolite: this.events.isPolite,
      isOfferer: () => !this.choices.isIncoming,
      trackOf: (kind) => this.trackOf(kind),
      // Both sides negotiate all tracks from the start. Don't rebuild the link for a track that never
      // arrives: the other phone would take the `bye` for the end of the call.
      expectsTrack: () => false,
      send: this.events.send,
      onChange: () => this.handleLinkChange(),
      onGivenUp: () => {
        this.link = null;
        this.handleLinkChange();
      },
    });
  }

  /** Reconnects the phones. Call this when a lost connection may be recoverable. */
  retry(): void {
    if (this.link) this.link.retry();
    else this.connect();
  }

  receive(signal: LinkSignal): void {
    // The other side may still be trying to connect after this side has given up.
    this.connect();
    this.link?.receive(signal);
  }

  /** Applies the user's choices to the microphone, the camera and the sound. */
  apply(): void {
    const { isMicMuted, isSoundMuted, isCameraOff } = this.choices;
    this.microphone.setMuted(isMicMuted);
    if (this.camera.track) this.camera.track.enabled = !isCameraOff;
    this.remoteVoice?.player.setMuted(isSoundMuted);
    this.link?.update();
  }

  flipCamera(): Promise<boolean> {
    return this.camera.flip();
  }

  /** Starts sharing the screen. Rejects if the user cancels the browser's dialog. */
  async shareScreen(): Promise<void> {
    const screen = await platform.liveMedia.openScreen();
    if (this.isClosed) {
      stopStream(screen);
      return;
    }
    // The user can also stop sharing with the browser's own button.
    for (const track of screen.getTracks()) track.onended = () => this.stopScreen();
    this.setSharedScreen(screen);
  }

  stopScreen(): void {
    this.setSharedScreen(null);
  }

  close(): void {
    this.isClosed = true;
    this.link?.close();
    this.link = null;
    this.handleLinkChange();
    this.stopScreen();
    this.camera.close();
    this.microphone.close();
  }

  private setSharedScreen(screen: MediaStream | null): void {
    if (this.sharedScreen) stopStream(this.sharedScreen);
    this.sharedScreen = screen;
    this.link?.update();
  }

  private trackOf(kind: TrackKind): MediaStreamTrack | null {
    return kind === 'audio' ? this.microphone.track : (this.localStream?.getTracks()[0] ?? null);
  }

  private handleLinkChange(): void {
    this.updateVoice(this.link?.receiverOf('audio') ?? null);
    this.updateVideo(this.link?.receiverOf('video')?.track);
    this.events.onChange();
  }

  private updateVoice(receiver: RTCRtpReceiver | null): void {
    if (receiver === (this.remoteVoice?.incoming.receiver ?? null)) return;
    this.remoteVoice?.player.close();
    this.remoteVoice = receiver && {
      incoming: new IncomingVoice(receiver),
      player: platform.liveSound.playVoice(receiver.track, this.choices.isSoundMuted),
    };
    this.checkVoice();
  }

  private checkVoice(): void {
    this.checkTimer?.cancel();
    this.checkTimer =
      this.remoteVoice && platform.clock.after(CHECK_INTERVAL_MS, () => this.checkVoice());
    this.isVoiceArriving = this.remoteVoice?.incoming.isAudible ?? false;
  }

  private updateVideo(track: MediaStreamTrack | undefined): void {
    this.remoteVideo = visibleVideo(track, this.remoteVideo, () => this.updateVideo(track));
  }
}
