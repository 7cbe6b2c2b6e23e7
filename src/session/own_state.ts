import { reaction } from 'mobx';
import { model } from '../model/model';
import type { RoomState } from '../model/room_state';
import { timeLeft } from '../platform/clock';
import { platform } from '../platform/platform';
import { personalSettings } from '../settings/personal_settings';
import { booleanOf, textOf } from '../text/lenient_json';
import { EventConfirmations } from './event_confirmations';
import { perOwner } from './per_owner';
import { type Request, retryUntilAccepted } from './requests';
import { connectedSession } from './room_session';

/** Everything that the server should know about the user's state. The functions return the current values. */
const OWN_STATE = {
  app_visibility: () => (model.isAppInForeground ? 'visible' : 'hidden'),
  private_policy: () => personalSettings.pmPolicy,
  output_mute: () => model.room.soundMuted,
  mic_self_mute: () => model.room.isOwnMicMuted,
  state: () => String(model.room.chosenStatus),
};
type StateField = keyof typeof OWN_STATE;
const ALL_FIELDS = Object.keys(OWN_STATE) as StateField[];

/** The state that the server assumes for everybody who enters a room, until it is told otherwise. */
const INITIAL_STATE: { readonly [F in StateField]?: unknown } = {
  output_mute: false,
  mic_self_mute: false,
  state: '0',
};

/** After its reply to a change, the server may still announce older values for this long. */
const ECHO_WINDOW_MS = 2000;

/** The progress of reporting one field of the user's state to the server. */
interface FieldReport {
  /**
   * Identifies the latest attempt to report the field, which replaces older attempts; null when none is in
   * progress.
   */
  currentAttempt: object | null;
  /** Whether the server may have a value other than the initial one. */
  isChanged: boolean;
  echoesUntil: number;
}
const reports = perOwner<RoomState, Map<StateField, FieldReport>>(() => new Map());

function reportOf(field: StateField): FieldReport {
  const all = reports(model.room);
  const report = all.get(field) ?? { currentAttempt: null, isChanged: false, echoesUntil: 0 };
  all.set(field, report);
  return report;
}

/**
 * Reports a field to the server. Retries always send the current value. After a reconnect, `resendOwnState`
 * reports it.
 */
export async function sendOwnState(field: StateField): Promise<void> {
  const report = reportOf(field);
  const attempt = {};
  report.currentAttempt = attempt;
  report.isChanged = true;
  let value = OWN_STATE[field]();
  const isAccepted = await retryUntilAccepted(() => {
    if (report.currentAttempt !== attempt || !connectedSession()?.joinedRoomNumber) return null;
    value = OWN_STATE[field]();
    return ownStateRequest(field === 'output_mute' && !value ? 'output_unmute' : field, value);
  });
  if (report.currentAttempt !== attempt) return;
  report.currentAttempt = null;
  if (isAccepted) report.isChanged = value !== INITIAL_STATE[field];
  report.echoesUntil = platform.clock.now() + ECHO_WINDOW_MS;
}

/**
 * Reports every field that the server may not know or may have wrong, for example because it has restarted
 * or still has the user's earlier state.
 */
export function resendOwnState(): void {
  const sent = reports(model.room);
  for (const field of ALL_FIELDS) {
    if (sent.get(field)?.isChanged || OWN_STATE[field]() !== INITIAL_STATE[field])
      void sendOwnState(field);
  }
}

/**
 * Reports changes of the private message setting, and when the app goes to the background. Its return to
 * the foreground is reported by `resendOwnState`, once the connection is known to work.
 */
export function followOwnState(): void {
  reaction(OWN_STATE.private_policy, () => void sendOwnState('private_policy'));
  reaction(
    () => model.isAppInForeground,
    (isInForeground) => void (isInForeground || sendOwnState('app_visibility')),
  );
}

/**
 * Whether the server may still announce an earlier value of the field. Such a value must be ignored, since
 * it would undo the user's latest change.
 */
export function isEchoExpected(field: StateField): boolean {
  const report = reports(model.room).get(field);
  if (!report) return false;
  return (
    report.currentAttempt !== null ||
    timeLeft(platform.clock, report.echoesUntil, ECHO_WINDOW_MS) > 0
  );
}

/**
 * Pending changes of the user's state. The server announces a change to everybody, including the user,
 * which confirms the request.
 */
const stateConfirmations = new EventConfirmations();

const keyOf = (action: string, value: unknown) =>
  `${action} ${action === 'state' ? textOf(value) : booleanOf(value)}`;

/** Called when the server has announced a change of the user's state. */
export function confirmOwnState(action: string, value: unknown): void {
  stateConfirmations.eventReceived(keyOf(action, value));
}

/** Creates a request that changes the user's state. The server may reject it. */
export function ownStateRequest(action: string, value: string | boolean): Request {
  const { number: roomNo } = model.room;
  return (transport) =>
    stateConfirmations.replyOrEvent(
      keyOf(action, value),
      transport.roomSelfState({ roomNo, action, value }),
    );
}
