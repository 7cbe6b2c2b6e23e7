import { makeObservable, observable, observableRef } from 'mobx';
import { tr } from '../../i18n/translations';
import { accessErrorKey, mediaAccess } from '../../media/media_access';
import { VoiceClient } from '../../media/voice_client';
import { VoiceEngine } from '../../media/voice_engine';
import { VoiceSwitcher } from '../../media/voice_switcher';
import { model } from '../../model/model';
import type { OutputRoute } from '../../platform/live_sound';
import { platform } from '../../platform/platform';
import type { ReceivedSignal } from '../../remote/peer_signal';
import { appendRoomEvent } from '../non_message_lines';
import type { RoomSession } from '../room_session';
import { Scope } from '../scope';
import { sendSignal } from '../signals';
import { createLostRoutesHandler, relayStateOf } from './lost_voice_routes';
import { giveUpMic } from './mic_requests';
import { type RoomVoice, roomVoice } from './room_voice';
import { watchConnection, watchForStall } from './stall_detection';
import { voiceParticipants } from './voice_participants';

const SILENCE_CHECK_MS = 3000;
/** Headsets may take some seconds to start, and some deliver nothing while the user pauses. */
const SOUNDLESS_AFTER_MS = 8000;
/** Voices are requested repeatedly, but the chat says at most once an hour that they need HTTPS. */
const HTTPS_HINT_REPEAT_MS = 3_600_000;

/** A period in which the microphone is in use, from the request to open it until it is closed. */
interface Capture {
  readonly scope: Scope;
  readonly isOpen: Promise<boolean>;
  /**
   * Whether the server has stopped sending. If so, perhaps nobody hears the user, even if the relay seems
   * to work.
   */
  isServerSilent: boolean;
}

/** The voices of one session: the user's microphone, and what the others say. */
export class SessionVoice implements RoomVoice {
  private readonly client: VoiceClient;
  private readonly engine: VoiceEngine;
  private readonly voices: VoiceSwitcher;
  private isUserUnheard = false;
  private isSoundless = false;
  private capture: Capture | null = null;

  constructor(private readonly session: RoomSession) {
    makeObservable<SessionVoice, 'isUserUnheard' | 'isSoundless' | 'capture'>(this, {
      isUserUnheard: observable,
      isSoundless: observable,
      capture: observableRef,
    });
    const relay = relayStateOf(model.room);
    const onRoutesChange = createLostRoutesHandler(session, relay);
    this.client = new VoiceClient(session.transport, relay);
    this.engine = new VoiceEngine(this.client);
    this.voices = new VoiceSwitcher(
      this.engine,
      (nameId, signal) => {
        const to = { scope: 'room_mic', media: 'audio', toNameId: nameId } as const;
        void sendSignal({ ...signal, ...to });
      },
      (routes) => {
        this.isUserUnheard = routes.isUserUnheard;
        onRoutesChange(routes);
      },
    );
    this.engine.onMicrophoneLost = () => void restartVoiceCapture();
    this.client.onRelayChange = () => this.updateParticipants();
    session.scope.addCleanup(() => {
      this.endCapture();
      this.voices.close();
      this.engine.dispose();
      this.client.dispose();
    });
  }

  get capturing(): boolean {
    return this.capture !== null;
  }

  get unheard(): RoomVoice['unheard'] {
    if (this.isUserUnheard) return 'no route';
    return this.isSoundless ? 'no sound' : null;
  }

  get inputLevel(): number {
    return this.client.traffic.inputLevel;
  }

  linkLevelOf(nameId: number): number {
    return this.voices.linkLevelOf(nameId);
  }

  async bind(roomNumber: string): Promise<void> {
    await this.client.bindVoice(roomNumber).catch((error) => {
      console.debug(`[Kestro V2 voice] bind failed: ${error}`);
      if (!platform.device.isPageSecure)
        appendRoomEvent(tr('voices_need_https'), { repeatAfterMs: HTTPS_HINT_REPEAT_MS });
    });
  }

  start(roomNumber: string): Promise<boolean> {
    if (!this.capture) {
      const scope = new Scope();
      const { transport } = this.session;
      watchConnection({ scope, transport }, (isServerSilent) => {
        capture.isServerSilent = isServerSilent;
        this.updateParticipants();
      });
      this.watchSound(scope);
      const capture: Capture = {
        scope,
        isOpen: this.open(roomNumber, scope),
        isServerSilent: false,
      };
      this.capture = capture;
    }
    return this.capture.isOpen;
  }

  async stop(): Promise<void> {
    this.endCapture();
    this.engine.stopCapture();
    this.updateParticipants();
  }

  setInputMuted(muted: boolean): void {
    this.engine.setInputMuted(muted);
    this.updateParticipants();
  }

  setOutputMuted(muted: boolean): void {
    this.engine.setOutputMuted(muted);
    this.updateParticipants();
  }

  updateParticipants(): void {
    if (this.session.scope.ended) return;
    const isServerSilent = this.capture?.isServerSilent ?? false;
    this.voices.apply({ ...voiceParticipants(), isMicOpen: this.capturing, isServerSilent });
  }

  receive({ fromNameId, ...signal }: ReceivedSignal): void {
    this.voices.receive(fromNameId, signal);
  }

  private endCapture(): void {
    this.capture?.scope.end();
    this.capture = null;
    this.isSoundless = false;
  }

  private async open(roomNumber: string, scope: Scope): Promise<boolean> {
    try {
      await mediaAccess.ensureMicrophone();
      if (scope.ended) return false;
      void this.bind(roomNumber);
      await this.engine.startCapture();
    } catch (error) {
      console.debug(`[Kestro V2 voice] start failed: ${error}`);
      if (scope.ended) return false;
      this.endCapture();
      void giveUpMic(accessErrorKey('microphone', error));
      return false;
    }
    if (scope.ended) return false;
    this.updateParticipants();
    this.checkTransmission(scope);
    return true;
  }

  /**
   * Detects that the microphone delivers no sound. Not every browser reports that the phone has muted the
   * microphone or is using it for a phone call.
   */
  private watchSound(scope: Scope): void {
    watchForStall(
      scope,
      () => this.client.traffic.audibleFrames,
      (silence) => {
        this.isSoundless = silence >= SOUNDLESS_AFTER_MS;
      },
      () => !this.engine.inputMuted,
    );
  }

  /** Tells the user if the microphone is open and not muted, but delivers nothing. */
  private checkTransmission(scope: Scope): void {
    const before = this.client.traffic.capturedFrames;
    scope.after(SILENCE_CHECK_MS, () => {
      const { traffic, voiceEndpoints } = this.client;
      console.debug('[Kestro V2 voice]', { ...traffic, voiceEndpoints });
      if (traffic.capturedFrames > before || this.engine.inputMuted) return;
      appendRoomEvent(tr('mic_capture_no_tx'));
    });
  }
}

/** Reopens the microphone, for example to apply the sound processing that the user has just chosen. */
export async function restartVoiceCapture(): Promise<boolean> {
  const voice = roomVoice();
  if (!voice.capturing) return false;
  await voice.stop();
  return voice.start(model.room.number);
}

/** Plays the other speakers through this output. Resolves with false if the device doesn't confirm the change. */
export async function switchOutput(route: OutputRoute): Promise<boolean> {
  const { liveSound } = platform;
  if (!(await liveSound.routeTo(route))) return false;
  // On some phones, the output changes only when the microphone is reopened.
  if (liveSound.output !== route) await restartVoiceCapture();
  return liveSound.output === route;
}
