import { reaction, when } from 'mobx';
import { account } from '../../account/account';
import { readEntitlements } from '../../account/entitlements';
import { type LoginProfile, loginProfiles } from '../../account/login_profiles';
import { tr } from '../../i18n/translations';
import type { ExclusionReason, JoinState } from '../../model/join_state';
import { model } from '../../model/model';
import { isRegistered } from '../../model/name_ids';
import type { RoomState } from '../../model/room_state';
import { controlPanel } from '../../remote/control_panel';
import { isAccepted } from '../../remote/outcome';
import { roomConnection } from '../../session/connection/room_connection';
import { appendRoomEvent } from '../../session/non_message_lines';
import { reasonText } from '../../session/removal_text';
import { Scope } from '../../session/scope';
import { toLatinDigits } from '../../text/digits';
import { firstOf, integerOrNull, objectOf } from '../../text/lenient_json';
// Imported here because the user can also sign out while they are entering or waiting at the door.
import '../room/leave/leave_on_sign_out';

const ENTRY_TIMEOUT_MS = 70_000;
/**
 * The timeout while waiting at the door, also counted from the start of the attempt. It is longer
 * than `ENTRY_TIMEOUT_MS`, since a moderator needs more time than a server.
 */
const DOOR_TIMEOUT_MS = 120_000;

export type EntryOutcome =
  | { readonly kind: 'inside' | 'cancelled' }
  | { readonly kind: 'timeout'; readonly reason: string }
  /** The name belongs to an account that is no longer signed in on this device. */
  | { readonly kind: 'session ended' }
  | {
      readonly kind: 'refused';
      readonly reason: string;
      /** Whether the name has a password that the user didn't enter. */
      readonly needsNamePassword: boolean;
    };

/** An attempt to enter the chosen room. It starts when the object is created, and ends exactly once. */
export class RoomEntry {
  readonly outcome: Promise<EntryOutcome>;
  private finish!: (outcome: EntryOutcome) => void;
  private readonly scope = new Scope();
  /** The timers that end the attempt if it takes too long. */
  private timeouts = new Scope();
  /** The id of the chosen name. In the model, a server may replace it with a guest's id. */
  private readonly nameId = model.ownNameId;
  private wasRepeated = false;

  /** `wasAtDoor`: whether the user was already waiting at the room's door before a reload. */
  constructor({ wasAtDoor = false } = {}) {
    this.outcome = new Promise((resolve) => {
      this.finish = (outcome) => {
        this.scope.end();
        this.timeouts.end();
        resolve(outcome);
      };
    });
    this.startTimeouts();
    void (wasAtDoor ? roomConnection.rejoin() : roomConnection.enter());
    this.scope.addCleanup(
      // Also observes `activePage`, because `reasonText()` becomes empty when the other page with
      // the same name closes.
      reaction(
        () => [model.room.joinState, model.room.activePage] as const,
        ([joinState]) => this.applyJoinState(joinState),
        { fireImmediately: true },
      ),
    );
  }

  /** Takes over from the other page or device that uses the same name, and continues on this page. */
  continueHere(): void {
    this.startTimeouts();
    void roomConnection.rejoin();
  }

  /** Cancels the attempt, which then has no further effects. */
  cancel(): void {
    if (!this.scope.ended) this.giveUp('cancelled');
  }

  private applyJoinState(joinState: JoinState): void {
    switch (joinState.kind) {
      case 'entering':
      case 'at the door':
      case 'cut off':
        break;
      case 'inside':
        this.finish({ kind: 'inside' });
        break;
      case 'leaving':
        this.finish({ kind: 'cancelled' });
        break;
      case 'outside':
      case 'out':
        this.finishWithReason(joinState.reason);
        break;
      default:
        joinState satisfies never;
    }
  }

  private finishWithReason(reason?: ExclusionReason): void {
    const text = reason ? reasonText(reason) : '';
    const missing = reason?.why === 'refused' ? reason.missing : undefined;
    // There is no reason to show if another part of the app has left the room in the meantime, or if
    // the other page has closed. The user can simply try again.
    if (!reason || !text) this.finish({ kind: 'cancelled' });
    else if (reason.why === 'elsewhere') this.timeouts.end();
    else if (missing === 'account' && !this.wasRepeated) void this.checkSession(text);
    else {
      const needsNamePassword = missing === 'name password';
      this.finish({ kind: 'refused', reason: text, needsNamePassword });
    }
  }

  /**
   * Finds out whether the account couldn't confirm the name because its session has ended. If the session
   * is valid, tries to enter once more: a server that is starting rejects valid sessions, too.
   */
  private async checkSession(reason: string): Promise<void> {
    this.timeouts.end();
    const { joinState } = model.room;
    const isConfirmed = await account.confirmSession();
    // The user may have canceled the attempt or continued in another tab in the meantime.
    if (this.scope.ended || model.room.joinState !== joinState) return;
    if (!account.user) this.finish({ kind: 'session ended' });
    else if (!isConfirmed) this.finish({ kind: 'refused', reason, needsNamePassword: false });
    else {
      this.wasRepeated = true;
      model.ownNameId = this.nameId;
      this.startTimeouts();
      void roomConnection.enter();
    }
  }

  private startTimeouts(): void {
    this.timeouts = new Scope();
    this.timeouts.after(ENTRY_TIMEOUT_MS, () => {
      if (model.room.joinState.kind === 'entering')
        this.giveUp('timeout', tr('room_entry_error_timeout'));
    });
    this.timeouts.after(DOOR_TIMEOUT_MS, () =>
      this.giveUp('timeout', tr('room_entry_waiting_timeout')),
    );
  }

  private giveUp(kind: 'cancelled' | 'timeout', reason = ''): void {
    this.finish({ kind, reason });
    void roomConnection.cancelEntry();
  }
}

/**
 * Checks the room password after the user has entered. If the password gave them a rank, it is saved
 * in the login profile. If it had no effect, the user is told: an open room admits everybody, so
 * only the missing rank reveals a mistyped password. A closed room can't be entered without its
 * password, which is therefore always saved, even if it gave no rank.
 */
export async function checkEnteredPassword(login: LoginProfile): Promise<void> {
  const { room, loginType } = model;
  // Guests are not asked for a password.
  if (loginType === '1' || room.password.trim() === '') return;
  await when(() => receivedRank(room) !== null);
  if (receivedRank(room) !== 0 || room.settings.lock === 'closed') {
    await loginProfiles.saveRoomPassword(room.number, login);
    return;
  }
  const hasOtherDigits = toLatinDigits(room.password) !== room.password;
  appendRoomEvent(tr(hasOtherDigits ? 'room_password_digits' : 'room_password_useless'), {
    isEssential: true,
  });
}

/**
 * Tells the user if they have entered with a name and its password, but the name isn't registered. The
 * server has then ignored the password, and let them in as a guest.
 */
export async function checkEnteredName(login: LoginProfile): Promise<void> {
  // Names of the user's account are registered, and need no password.
  if (login.loginType !== '3' || login.serverNameId) return;
  const { room } = model;
  const hasLeft = () => model.room !== room;
  // Some servers send the user's id and rank only after the user has entered.
  await when(() => hasLeft() || (model.ownNameId > 0 && receivedRank(room) !== null));
  if (hasLeft() || isRegistered(model.ownNameId) || receivedRank(room) !== 0) return;
  appendRoomEvent(tr('name_not_registered', { name: login.name }), { isEssential: true });
}

/**
 * Tells the user if they own the room, but have entered it as a guest: the server recognizes owners only by
 * a name of their account.
 */
export async function checkEnteredRoom(): Promise<void> {
  const { room, loginType } = model;
  if (loginType !== '1' || !(await controlPanel.isAuthenticated())) return;
  // Not requested through `account`, which would sign the user out if a restarting server rejects the session.
  const reply = await controlPanel.getJson('/entitlements').catch(() => null);
  const { rooms } = readEntitlements(objectOf(isAccepted(reply) ? reply.data : null));
  if (!rooms.some((own) => own.number === room.number && !own.isExpired)) return;
  const hasLeft = () => model.room !== room;
  const isInside = () => room.joinState.kind === 'inside' && receivedRank(room) !== null;
  await when(() => hasLeft() || isInside());
  if (hasLeft() || receivedRank(room) !== 0) return;
  appendRoomEvent(tr('own_room_as_guest'), { isEssential: true });
}

/** The user's rank in the room; null until the server has sent it. */
function receivedRank({ ownAuthority }: RoomState): number | null {
  return integerOrNull(firstOf(ownAuthority, 'rank', 'type'));
}
