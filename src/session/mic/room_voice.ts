import type { ReceivedSignal } from '../../remote/peer_signal';
import { perOwner } from '../per_owner';
import { currentSession, type RoomSession } from '../room_session';

/** The voices in a room for one session: the user's own and those of the others. None of the methods rejects. */
export interface RoomVoice {
  /** Whether the microphone is open or being opened, muted or not. */
  readonly capturing: boolean;
  /**
   * Why nobody hears the open microphone, if that is known: 'no route' if neither the relay nor any phone
   * receives the sound, 'no sound' if the microphone has delivered none for some seconds although the app
   * hasn't muted it.
   */
  readonly unheard: 'no route' | 'no sound' | null;
  /** The volume at the microphone, from 0 to 100; 0 while it is muted. */
  readonly inputLevel: number;
  /** How loudly a speaker's voice arrives over the link to their phone, from 0 to 100; 0 without a link. */
  linkLevelOf(nameId: number): number;
  /** Starts receiving the voices of the room. Called again with every mic report. */
  bind(roomNumber: string): Promise<void>;
  /**
   * Opens the microphone, or waits if it is already being opened. Resolves with false if it was stopped in
   * the meantime, or if it isn't available, in which case the user is told.
   */
  start(roomNumber: string): Promise<boolean>;
  /** Resolves almost immediately, even if the device is slow to close the microphone. */
  stop(): Promise<void>;
  /** Stays in effect until it is changed, even for a microphone that is opened later. */
  setInputMuted(muted: boolean): void;
  setOutputMuted(muted: boolean): void;
  /** Called when speakers or listeners have changed, to connect directly to their phones if possible. */
  updateParticipants(): void;
  /** Handles a signal from another phone about the direct connection between the two phones. */
  receive(signal: ReceivedSignal): void;
}

const NO_VOICE: RoomVoice = {
  capturing: false,
  unheard: null,
  inputLevel: 0,
  linkLevelOf: () => 0,
  bind: async () => {},
  start: async () => false,
  stop: async () => {},
  setInputMuted() {},
  setOutputMuted() {},
  updateParticipants() {},
  receive() {},
};

let create: (session: RoomSession) => RoomVoice = () => NO_VOICE;

/** Sets the function that creates the `RoomVoice` for each new session. It ends with the session's scope. */
export function setRoomVoiceFactory(createVoice: (session: RoomSession) => RoomVoice): void {
  create = createVoice;
}

const voices = perOwner((session: RoomSession) => create(session));

/** The voices of the current session. Without a session, nothing is sent or heard. */
export function roomVoice(): RoomVoice {
  const session = currentSession();
  return session ? voices(session) : NO_VOICE;
}

/** The volume at the user's microphone, from 0 to 100. */
export function micInputLevel(): number {
  return roomVoice().inputLevel;
}
