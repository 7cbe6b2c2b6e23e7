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
const FACTS = {
  app_visibility: () => (model.isAppInForeground ? 'visible' : 'hidden'),
  private_policy: () => personalSettings.pmPolicy,
  output_mute: () => model.room.soundMuted,
  mic_self_mute: () => model.room.isOwnMicMuted,
  state: () => String(model.room.chosenStatus),
};
type Fact = keyof typeof FACTS;
const ALL_FACTS = Object.keys(FACTS) as Fact[];

/** How everybody comes into a room, unless they say otherwise. */
const AT_FIRST: { readonly [F in Fact]?: unknown } = {
  output_mute: false,
  mic_self_mute: false,
  state: '0',
};

/** How long the server may still be telling of a change after it has answered it. */
const ECHO_MS = 2000;

/** What the room is told of a fact. */
interface Report {
  /** Each change takes the place of an older one that is still being told; null once that is over. */
  newest: object | null;
  /** Whether the room may know something else than how everybody comes into it. */
  isChanged: boolean;
  echoesUntil: number;
}
const reports = perOwner<RoomState, Map<Fact, Report>>(() => new Map());

function reportOf(fact: Fact): Report {
  const all = reports(model.room);
  const telling = all.get(fact) ?? { newest: null, isChanged: false, echoesUntil: 0 };
  all.set(fact, telling);
  return telling;
}

/**
 * Lets the room know how the user is now. What it doesn't take is told again as it is by then; a new connection is
 * told by `resendOwnState`.
 */
export async function sendOwnState(fact: Fact): Promise<void> {
  const telling = reportOf(fact);
  const messages = {};
  telling.newest = messages;
  telling.isChanged = true;
  let value = FACTS[fact]();
  const isHeard = await untilHeard(() => {
    if (telling.newest !== messages || !connectedSession()?.joinedRoomNumber) return null;
    value = FACTS[fact]();
    return ownStateRequest(fact === 'output_mute' && !value ? 'output_unmute' : fact, value);
  });
  if (telling.newest !== messages) return;
  telling.newest = null;
  if (isHeard) telling.isChanged = value !== AT_FIRST[fact];
  telling.echoesUntil = platform.clock.now() + ECHO_MS;
}

/** Tells the server what it may not know of the user: it can be a new one, or have kept their place as it was. */
export function resendOwnState(): void {
  const told = reports(model.room);
  for (const fact of ALL_FACTS) {
    if (told.get(fact)?.isChanged || FACTS[fact]() !== AT_FIRST[fact]) void sendOwnState(fact);
  }
}

/** Tells what changes outside the room; that the user looks again, with all else once the connection has been found. */
export function followOwnState(): void {
  reaction(FACTS.private_policy, () => void sendOwnState('private_policy'));
  reaction(
    () => model.isAppInForeground,
    (isSeen) => void (isSeen || sendOwnState('app_visibility')),
  );
}

/**
 * Whether the server may still be telling of an earlier state. Then it is not heard: a late echo must not
 * undo what the user has just switched.
 */
export function isEcho(fact: Fact): boolean {
  const telling = reports(model.room).get(fact);
  if (!telling) return false;
  return telling.newest !== null || timeLeft(platform.clock, telling.echoesUntil, ECHO_MS) > 0;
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
