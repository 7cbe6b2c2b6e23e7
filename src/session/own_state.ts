import { reaction } from 'mobx';
import { model } from '../model/model';
import type { RoomState } from '../model/room_state';
import { timeLeft } from '../platform/clock';
import { platform } from '../platform/platform';
import { personalSettings } from '../settings/personal_settings';
import { textOf, truthOf } from '../text/lenient_json';
import { EventConfirmations } from './event_confirmations';
import { perOwner } from './per_owner';
import { type Request, untilHeard } from './requests';
import { connectedSession } from './room_session';

/** What the room should know of the user, as it is at the moment. */
const OWN_STATE = {
  app_visibility: () => (model.isAppInForeground ? 'visible' : 'hidden'),
  private_policy: () => personalSettings.pmPolicy,
  output_mute: () => model.room.soundMuted,
  mic_self_mute: () => model.room.isOwnMicMuted,
  state: () => String(model.room.chosenStatus),
};
type StateField = keyof typeof OWN_STATE;
const ALL_FIELDS = Object.keys(OWN_STATE) as StateField[];

/** How everybody comes into a room, unless they say otherwise. */
const INITIAL_STATE: { readonly [F in StateField]?: unknown } = {
  output_mute: false,
  mic_self_mute: false,
  state: '0',
};

/** How long the server may still be telling of a change after it has answered it. */
const ECHO_WINDOW_MS = 2000;

/** What the room is told of a fact. */
interface FieldReport {
  /** Each change takes the place of an older one that is still being told; null once that is over. */
  newest: object | null;
  /** Whether the room may know something else than how everybody comes into it. */
  isChanged: boolean;
  echoesUntil: number;
}
const reports = perOwner<RoomState, Map<StateField, FieldReport>>(() => new Map());

function reportOf(field: StateField): FieldReport {
  const all = reports(model.room);
  const report = all.get(field) ?? { newest: null, isChanged: false, echoesUntil: 0 };
  all.set(field, report);
  return report;
}

/**
 * Lets the room know how the user is now. What it doesn't take is told again as it is by then; a new connection is
 * told by `resendOwnState`.
 */
export async function sendOwnState(field: StateField): Promise<void> {
  const report = reportOf(field);
  const attempt = {};
  report.newest = attempt;
  report.isChanged = true;
  let value = OWN_STATE[field]();
  const isAccepted = await untilHeard(() => {
    if (report.newest !== attempt || !connectedSession()?.joinedRoomNumber) return null;
    value = OWN_STATE[field]();
    return ownStateRequest(field === 'output_mute' && !value ? 'output_unmute' : field, value);
  });
  if (report.newest !== attempt) return;
  report.newest = null;
  if (isAccepted) report.isChanged = value !== INITIAL_STATE[field];
  report.echoesUntil = platform.clock.now() + ECHO_WINDOW_MS;
}

/** Tells the server what it may not know of the user: it can be a new one, or have kept their place as it was. */
export function resendOwnState(): void {
  const sent = reports(model.room);
  for (const field of ALL_FIELDS) {
    if (sent.get(field)?.isChanged || OWN_STATE[field]() !== INITIAL_STATE[field])
      void sendOwnState(field);
  }
}

/** Tells what changes outside the room; that the user looks again, with all else once the connection has been found. */
export function followOwnState(): void {
  reaction(OWN_STATE.private_policy, () => void sendOwnState('private_policy'));
  reaction(
    () => model.isAppInForeground,
    (isInForeground) => void (isInForeground || sendOwnState('app_visibility')),
  );
}

/**
 * Whether the server may still be telling of an earlier state. Then it is not heard: a late echo must not
 * undo what the user has just switched.
 */
export function isEcho(field: StateField): boolean {
  const report = reports(model.room).get(field);
  if (!report) return false;
  return report.newest !== null || timeLeft(platform.clock, report.echoesUntil, ECHO_WINDOW_MS) > 0;
}

/** Everybody hears of what the user has changed about themselves, the user too. */
const stateConfirmations = new EventConfirmations();

const keyOf = (action: string, value: unknown) =>
  `${action} ${action === 'state' ? textOf(value) : truthOf(value)}`;

/** The room has told of such a change. */
export function hearOwnState(action: string, value: unknown): void {
  stateConfirmations.eventReceived(keyOf(action, value));
}

/** Tells the room something about the user, which it may refuse. */
export function ownStateRequest(action: string, value: string | boolean): Request {
  const { number: roomNo } = model.room;
  return (transport) =>
    stateConfirmations.replyOrEvent(
      keyOf(action, value),
      transport.roomSelfState({ roomNo, action, value }),
    );
}
