import type { ReceivedSignal } from '../../remote/peer_signal';
import { perOwner } from '../per_owner';
import { currentSession, type RoomSession } from '../room_session';

/** The user's voice and the voices of the others in a room, for one session. None of the methods rejects. */
export interface RoomVoice {
  /** Whether the microphone is open or being opened, muted or not. */
  readonly capturing: boolean;
  /**
   * Why nobody hears the open microphone, as far as is known: 'no route' if neither the relay nor any
   * phone receives the sound, 'no sound' if the device has delivered none for some seconds although it
   * isn't muted here.
   */
  readonly unheard: 'no route' | 'no sound' | null;
  /** How loud the microphone is, from 0 to 100; 0 while it is muted. */
  readonly inputLevel: number;
  /** Starts receiving the voices of the room. Called again with every mic report. */
  bind(roomNumber: string): Promise<void>;
  /**
   * Opens the microphone, or waits if it is already being opened. Resolves with false if the microphone
   * isn't available, which the user is told, or if it was stopped in the meantime.
   */
  start(roomNumber: string): Promise<boolean>;
  /** Resolves almost immediately, whatever the device does. */
  stop(): Promise<void>;
  /** Applies until it is changed, even to a microphone that is opened later. */
  setInputMuted(muted: boolean): void;
  setOutputMuted(muted: boolean): void;
  /** Called when speakers or listeners have changed, to connect this phone directly with them if possible. */
  updateParticipants(): void;
  /** Handles a signal from another phone about its direct connection with this one. */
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
  updateParticipants() {},
  receive() {},
};

let create: (session: RoomSession) => RoomVoice = () => NO_VOICE;

/** Sets the function that creates the voice of every new session. The voice ends with the session's scope. */
export function setRoomVoiceFactory(createVoice: (session: RoomSession) => RoomVoice): void {
  create = createVoice;
}

const voices = perOwner((session: RoomSession) => create(session));

/** The voice of the current session. Without a session, nothing is sent or heard. */
export function roomVoice(): RoomVoice {
  const session = currentSession();
  return session ? voices(session) : NO_VOICE;
}

/** How loud the user's microphone is, from 0 to 100. */
export function micInputLevel(): number {
  return roomVoice().inputLevel;
}
