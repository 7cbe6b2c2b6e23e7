/*
 * Runs the user's microphone and the room's sound for one session. A start creates a turn, which
 * asks for permission, binds the voice to the room and begins the capture; stopping aborts that
 * turn. Since each of these steps can outlast the turn, the opening code looks at the abort signal
 * before it acts on a result. When the session's scope ends, the turn ends too and the engine and
 * client are disposed.
 */
import { tr } from '../i18n/translations';
import { KestroMediaPermissionService } from '../media/kestro_media_permission_service';
import { KestroV2MediaClient } from '../media/kestro_v2_media_client';
import { KestroV2VoiceEngine } from '../media/kestro_v2_voice_engine';
import { model } from '../model/model';
import { AndroidRoomKeepAliveService } from './keep_alive';
import { micOperations } from './mic_requests';
import { isOwnMicListed } from './mic_state';
import type { RoomSession } from './room_session';
import { type RoomVoice, roomVoice } from './room_voice';
import { appendSystem } from './system_lines';

const SILENCE_CHECK_MS = 3000;

/** One turn at the microphone, from the wish to speak until it is closed. */
interface Turn {
  /**
   * Resolves with false if the microphone could not be opened or the turn ended before it was.
   */
  readonly isOpen: Promise<boolean>;
  readonly end: AbortController;
}

/** The voice of one session, over the media relay. */
export class SessionVoice implements RoomVoice {
  private readonly client: KestroV2MediaClient;
  private readonly engine: KestroV2VoiceEngine;
  /**
   * Set from the moment the opening begins, so `capturing` is already true while the permission is
   * being asked for.
   */
  private turn: Turn | null = null;

  constructor(private readonly session: RoomSession) {
    this.client = new KestroV2MediaClient(session.transport);
    this.engine = new KestroV2VoiceEngine(this.client);
    this.engine.onMicrophoneLost = () => {
      // There is no await in stop, so the old turn is gone before start runs. Otherwise start
      // would return the old turn's promise and open nothing.
      void this.stop();
      void this.start(model.room.RoomNo);
    };
    session.scope.own(() => {
      this.endTurn();
      this.engine.dispose();
      this.client.dispose();
    });
  }

  get capturing(): boolean {
    return this.turn !== null;
  }

  get inputLevel(): number {
    return this.client.traffic.inputLevel;
  }

  async bind(roomNo: string): Promise<void> {
    // A failure is only logged here; start binds again and reports its own failure to the user.
    await this.client.bindVoice(roomNo).catch((error) => {
      console.debug(`[Kestro V2 voice] bind failed: ${error}`);
    });
  }

  start(roomNo: string): Promise<boolean> {
    // Further calls during a turn share its promise, and their room number is ignored.
    if (!this.turn) {
      const end = new AbortController();
      this.turn = { end, isOpen: this.open(roomNo, end.signal) };
    }
    return this.turn.isOpen;
  }

  async stop(): Promise<void> {
    this.endTurn();
    this.engine.stopCapture();
    void AndroidRoomKeepAliveService.setMediaState({ micActive: false });
  }

  async setInputMuted(muted: boolean): Promise<boolean> {
    this.engine.setInputMuted(muted);
    return true;
  }

  async setOutputMuted(muted: boolean): Promise<boolean> {
    this.engine.setOutputMuted(muted);
    return true;
  }

  private endTurn(): void {
    this.turn?.end.abort();
    this.turn = null;
  }

  private async open(roomNo: string, ended: AbortSignal): Promise<boolean> {
    const refuse = (reason: 'mic_permission_required' | 'mic_open_failed') => {
      // A turn that was ended from outside fails silently. It must not call endTurn, since
      // `this.turn` may already be a newer one.
      if (ended.aborted) return false;
      // Clears the failed turn, so that the next start tries again instead of returning the same
      // false.
      this.endTurn();
      appendSystem(tr(reason), 'RoomAction');
      return false;
    };
    if (!(await KestroMediaPermissionService.ensureMicrophone())) {
      return refuse('mic_permission_required');
    }
    try {
      await this.client.bindVoice(roomNo);
      // Stopped while binding: the capture must not begin any more.
      if (ended.aborted) return false;
      await this.engine.startCapture();
    } catch (error) {
      console.debug(`[Kestro V2 voice] start failed: ${error}`);
      return refuse('mic_open_failed');
    }
    // Without this check, a stop during the start of the capture would be followed by a report
    // that the microphone is active.
    if (ended.aborted) return false;
    void AndroidRoomKeepAliveService.setMediaState({ micActive: true });
    this.checkSoon(ended);
    return true;
  }

  /** Tells the user when the microphone is open and yet nothing leaves the phone. */
  private checkSoon(ended: AbortSignal): void {
    const before = this.client.traffic.voiceSendPackets;
    this.session.scope.after(SILENCE_CHECK_MS, () => {
      if (ended.aborted) return;
      const { traffic, voiceEndpoints } = this.client;
      console.debug('[Kestro V2 voice]', { ...traffic, voiceEndpoints });
      // With 40 packets sent before and still 40 after three seconds, the user is told, unless the
      // input is muted, when silence is expected.
      if (traffic.voiceSendPackets > before || this.engine.inputMuted) return;
      appendSystem(tr('mic_capture_no_tx'), 'RoomAction');
    });
  }
}

export const voiceOperations = {
  /** Opens the microphone anew, with the sound processing that the user has just chosen. */
  async restartActiveVoiceCaptureForAudioMode(): Promise<boolean> {
    if (!micOperations.localMicSessionActive()) return false;
    const voice = roomVoice();
    const { RoomNo } = model.room;
    // The old turn has to end first, as start would otherwise just return its promise and keep the
    // old capture.
    await voice.stop(RoomNo);
    return voice.start(RoomNo);
  },

  /** Closes the microphone of somebody who stays on the mic. */
  pauseOwnVoice(): void {
    void roomVoice().stop(model.room.RoomNo);
  },

  /** Opens it again, if they still are. */
  resumeOwnVoice(): void {
    // The user may have lost the mic during the pause, so the list is asked again.
    if (isOwnMicListed()) void roomVoice().start(model.room.RoomNo);
  },
};
