import { makeObservable, observable, observableRef } from 'mobx';
import { tr } from '../../i18n/translations';
import { accessRefusal, mediaAccess } from '../../media/media_access';
import type { LinkedVoices, MicMesh } from '../../media/mic_mesh';
import { SeatAudio } from '../../media/seat_audio';
import { type KnownRelay, VoiceClient } from '../../media/voice_client';
import { VoiceEngine } from '../../media/voice_engine';
import type { Member } from '../../model/members';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { type Timer, timeSince } from '../../platform/clock';
import type { OutputRoute } from '../../platform/live_sound';
import { platform } from '../../platform/platform';
import { StateFailure } from '../../remote/failures';
import type { ReceivedSignal } from '../../remote/peer_signal';
import { loadPatiently } from '../../ui/load_patiently';
import { memory } from '../memory';
import type { RoomSession } from '../room_session';
import { sendSignal } from '../signals';
import { appendSystemLine } from '../system_lines';
import { type MicSpeaker, micSeats, micSpeakers } from './mic_places';
import { giveUpMic } from './mic_requests';
import { type RoomVoice, roomVoice } from './room_voice';
import { watchLine, watchSilence } from './silence';

const SILENCE_CHECK_MS = 3000;
/** A headset may take some seconds to begin, and some give nothing at all while their user pauses. */
const SILENT_MS = 8000;
/** For how long somebody may speak whom nobody can hear: networks come back, and phones try to link. */
const LONGEST_VAIN_MS = 40_000;
/** A relay that was started anew may have forgotten this phone's keys, of which each connection gets new ones. */
const KEYS_PATIENCE_MS = 8000;
const SHORTEST_KEYS_GAP_MS = 300_000;
/** The line is tried again and again. */
const SAME_REASON_MS = 3_600_000;

/** The relay, as the stay knows it. */
const relays = memory<RoomState, KnownRelay & { keysAskedAt: number }>(() => ({
  hasAnswered: false,
  keysAskedAt: Number.NEGATIVE_INFINITY,
}));

/** One turn at the microphone, from the wish to speak until it is closed. */
interface Turn {
  readonly isOpen: Promise<boolean>;
  readonly end: AbortController;
  readonly watches: readonly Timer[];
  /** Nobody may hear the user, whatever the relay has said last. */
  isServerSilent: boolean;
}

/**
 * The voice of one session: over the media relay, and from phone to phone, which is quicker. Neither
 * way waits for the other, and while one is missing the other is enough.
 */
export class SessionVoice implements RoomVoice {
  private readonly client: VoiceClient;
  private readonly engine: VoiceEngine;
  private isInVain = false;
  private isSilent = false;
  private turn: Turn | null = null;
  /** Loaded when somebody first speaks. */
  private mesh: Promise<MicMesh> | null = null;
  private linked: LinkedVoices | null = null;
  private vain: Timer | null = null;
  private readonly relay = relays(model.room);
  private isSomebodyUnheard = false;
  private newKeys: Timer | null = null;
  private readonly seatAudio = new SeatAudio();

  constructor(private readonly session: RoomSession) {
    makeObservable<SessionVoice, 'isInVain' | 'isSilent' | 'turn'>(this, {
      isInVain: observable,
      isSilent: observable,
      turn: observableRef,
    });
    this.client = new VoiceClient(session.transport, this.relay);
    this.engine = new VoiceEngine(this.client);
    this.engine.onMicrophoneLost = () => void restartVoiceCapture();
    this.client.onAttempt = () => this.applyRoom();
    session.scope.own(() => {
      this.endTurn();
      this.seatAudio.listen('', []);
      void this.mesh?.then((mesh) => mesh.close());
      this.engine.dispose();
      this.client.dispose();
    });
  }

  get capturing(): boolean {
    return this.turn !== null;
  }

  get unheard(): RoomVoice['unheard'] {
    if (this.isInVain) return 'no way';
    return this.isSilent ? 'no sound' : null;
  }

  get inputLevel(): number {
    return this.client.traffic.inputLevel;
  }

  async bind(roomNumber: string): Promise<void> {
    await this.client.bindVoice(roomNumber).catch((error) => {
      console.debug(`[Kestro V2 voice] bind failed: ${error}`);
      if (!platform.device.isPageSecure)
        appendSystemLine(tr('voices_need_https'), { pauseMs: SAME_REASON_MS });
    });
  }

  start(roomNumber: string): Promise<boolean> {
    if (!this.turn) {
      const end = new AbortController();
      const line = watchLine(this.session, (isSilent) => {
        turn.isServerSilent = isSilent;
        this.applyRoom();
      });
      const watches = [line, this.watchSound()];
      const isOpen = this.open(roomNumber, end.signal);
      const turn: Turn = { end, watches, isOpen, isServerSilent: false };
      this.turn = turn;
    }
    return this.turn.isOpen;
  }

  async stop(): Promise<void> {
    this.endTurn();
    this.engine.stopCapture();
    this.applyRoom();
  }

  setInputMuted(muted: boolean): void {
    this.engine.setInputMuted(muted);
  }

  setOutputMuted(muted: boolean): void {
    this.engine.setOutputMuted(muted);
    this.applyRoom();
  }

  applyRoom(): void {
    this.applyWays();
    const speakers = micSpeakers();
    if (speakers.length > 0 && !this.mesh) this.mesh = this.loadMesh();
    void this.mesh?.then((mesh) => {
      if (this.session.scope.ended) return;
      mesh.apply(this.describeRoom());
      this.applyListeners(mesh);
      this.renewKeys();
    });
  }

  receive({ fromNameId, ...signal }: ReceivedSignal): void {
    void this.mesh?.then((mesh) => mesh.receive(fromNameId, signal));
  }

  private async loadMesh(): Promise<MicMesh> {
    const { MicMesh } = await loadPatiently(() => import('../../media/mic_mesh'));
    return new MicMesh(
      (nameId, signal) => {
        const to = { scope: 'room_mic', media: 'audio', toNameId: nameId } as const;
        void sendSignal({ ...signal, ...to });
      },
      () => this.engine.isRelaySounding,
      (linked) => {
        this.linked = linked;
        this.applyWays();
      },
      () => this.applyRoom(),
    );
  }

  /** Every voice is heard once: over the seats only when nothing else brings it. */
  private applyWays(): void {
    const { number, soundMuted } = model.room;
    // What the relay brings is mixed: nobody can be taken out of it for the sake of a private call.
    const others = micSpeakers().filter(({ isOwn, member }) => !isOwn && !member?.micSelfMuted);
    const isOnlyCalled = others.length > 0 && others.every(({ member }) => isCalled(member));
    this.engine.setRelayHeard(!this.linked?.areAll && !isOnlyCalled);
    this.engine.setRelayYielding(this.linked?.isRelaySpare ?? false);

    const isNeeded = this.client.isSilent && !soundMuted && !this.session.scope.ended;
    const isMissing = ({ isOwn, member }: MicSpeaker) =>
      !isOwn && !isCalled(member) && !this.linked?.heard.has(member?.nameId ?? 0);
    const seats = (isNeeded ? micSeats() : []).flatMap((speaker, index) =>
      speaker && isMissing(speaker) ? [index + 1] : [],
    );
    this.seatAudio.listen(number, seats);
    this.isSomebodyUnheard = seats.length > 0;
  }

  private describeRoom() {
    const { client, turn } = this;
    const { heardInCall, members, soundMuted } = model.room;
    const own = model.ownNameId;
    const speakers = micSpeakers().map(({ isOwn, member }) =>
      isOwn ? own : (member?.nameId ?? 0),
    );
    const hears = ({ nameId, outputMuted }: Member) =>
      !speakers.includes(nameId) && !(nameId === own ? soundMuted : outputMuted);
    return {
      own,
      speakers,
      listeners: members.all.filter(hears).map(({ nameId }) => nameId),
      microphone: this.engine.microphone,
      isRelayed: !client.isSilent && client.isReached === true && !turn?.isServerSilent,
      isSoundMuted: soundMuted,
      heardInCall,
    };
  }

  /** Nobody speaks for long whom nobody can hear. */
  private applyListeners(mesh: MicMesh): void {
    const { turn, client } = this;
    const isUnheard = turn !== null && (client.isReached === false || turn.isServerSilent);
    this.isInVain = isUnheard && mesh.isInVain;
    if (!this.isInVain) {
      this.vain?.cancel();
      this.vain = null;
    } else
      this.vain ??= this.session.scope.after(
        LONGEST_VAIN_MS,
        () => void giveUpMic('mic_not_carried'),
      );
  }

  /** For whoever speaks, since some may hear them over the relay alone, or doesn't hear all who do. */
  private renewKeys(): void {
    const isNeeded = this.turn !== null || this.isSomebodyUnheard;
    if (!isNeeded || !this.client.isRelayLost) {
      this.newKeys?.cancel();
      this.newKeys = null;
      return;
    }
    const pause = SHORTEST_KEYS_GAP_MS - timeSince(platform.clock, this.relay.keysAskedAt);
    this.newKeys ??= this.session.scope.after(Math.max(pause, KEYS_PATIENCE_MS), () => {
      this.relay.keysAskedAt = platform.clock.now();
      this.session.transport.lose(new StateFailure('The relay knows this phone no more'));
    });
  }

  private endTurn(): void {
    this.turn?.end.abort();
    for (const watch of this.turn?.watches ?? []) watch.cancel();
    this.turn = null;
    this.isSilent = false;
  }

  private async open(roomNumber: string, ended: AbortSignal): Promise<boolean> {
    try {
      await mediaAccess.ensureMicrophone();
      if (ended.aborted) return false;
      void this.bind(roomNumber);
      await this.engine.startCapture();
    } catch (error) {
      console.debug(`[Kestro V2 voice] start failed: ${error}`);
      if (ended.aborted) return false;
      this.endTurn();
      void giveUpMic(accessRefusal('microphone', error));
      return false;
    }
    if (ended.aborted) return false;
    this.applyRoom();
    this.checkSoon(ended);
    return true;
  }

  /** A phone that mutes the microphone, or takes it for a call, doesn't tell every browser: the sound itself does. */
  private watchSound(): Timer {
    return watchSilence(
      this.session.scope,
      () => this.client.traffic.soundingFrames,
      (silence) => {
        this.isSilent = silence >= SILENT_MS;
      },
      () => !this.engine.inputMuted,
    );
  }

  /** Tells the user when the microphone is open and yet nothing leaves the phone. */
  private checkSoon(ended: AbortSignal): void {
    const before = this.client.traffic.spokenFrames;
    this.session.scope.after(SILENCE_CHECK_MS, () => {
      if (ended.aborted) return;
      const { traffic, voiceEndpoints } = this.client;
      console.debug('[Kestro V2 voice]', { ...traffic, voiceEndpoints });
      if (traffic.spokenFrames > before || this.engine.inputMuted) return;
      appendSystemLine(tr('mic_capture_no_tx'));
    });
  }
}

/** Whether the user hears them over a private call. */
function isCalled(member: Member | undefined): boolean {
  return member !== undefined && member.nameId === model.room.heardInCall;
}

/** Opens the microphone anew, with the sound processing that the user has just chosen. */
export async function restartVoiceCapture(): Promise<boolean> {
  const voice = roomVoice();
  if (!voice.capturing) return false;
  await voice.stop();
  return voice.start(model.room.number);
}

/** Sends the voices of the others there. False when the device didn't say that it does so. */
export async function switchOutput(route: OutputRoute): Promise<boolean> {
  const { liveSound } = platform;
  if (!(await liveSound.routeTo(route))) return false;
  // On some phones the sound follows the microphone.
  if (liveSound.output !== route) await restartVoiceCapture();
  return liveSound.output === route;
}
