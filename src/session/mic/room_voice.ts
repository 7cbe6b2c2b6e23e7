import type { ReceivedSignal } from '../../remote/peer_signal';
import { perOwner } from '../per_owner';
import { currentSession, type RoomSession } from '../room_session';

/**
 * The user's voice in the room and the voices of the others, for as long as one session lives. None
 * of it rejects.
 */
export interface RoomVoice {
  /** Whether the microphone is open, muted or not, or is being opened. */
  readonly capturing: boolean;
  /**
   * Why nobody hears the open microphone, as far as is known: neither the relay nor any phone takes the sound on, or
   * for some seconds the device has given none at all, though it isn't muted here.
   */
  readonly unheard: 'no way' | 'no sound' | null;
  /** How loud the microphone is, from 0 to 100; 0 while it is muted. */
  readonly inputLevel: number;
  /** Lets the room's voices through to this device. Asked for again with every mic report. */
  bind(roomNumber: string): Promise<void>;
  /**
   * Opens the microphone, or waits with whoever is opening it already. False when it cannot be had,
   * which the user has been told then.
   */
  start(roomNumber: string): Promise<boolean>;
  /** Takes a moment at most, however the device behaves. */
  stop(): Promise<void>;
  /** Holds until it is changed, also for a microphone that is opened later. */
  setInputMuted(muted: boolean): void;
  setOutputMuted(muted: boolean): void;
  /** Others speak or hear now: they are linked with this phone, where that works. */
  applyRoom(): void;
  /** Another phone has something to say about its link with this one. */
  receive(signal: ReceivedSignal): void;
}

const NO_VOICE: RoomVoice = {
  capturing: false,
  unheard: null,
  inputLevel: 0,
  bind: async () => {},
  start: async () => false,
  stop: async () => {},
  setInputMuted() {},
  setOutputMuted() {},
  applyRoom() {},
  receive() {},
};

let create: (session: RoomSession) => RoomVoice = () => NO_VOICE;

/** Gives every session from now on its voice, which ends with the session's scope. */
export function setRoomVoiceFactory(createVoice: (session: RoomSession) => RoomVoice): void {
  create = createVoice;
}

const voices = perOwner((session: RoomSession) => create(session));

/** The voice of the current session; without a session nothing speaks and nothing is heard. */
export function roomVoice(): RoomVoice {
  const session = currentSession();
  return session ? voices(session) : NO_VOICE;
}

/** How loud the user's microphone is, from 0 to 100. */
export function micInputLevel(): number {
  return roomVoice().inputLevel;
}
