import { reaction, when } from 'mobx';
import { type LoginProfile, loginProfiles } from '../../account/login_profiles';
import { tr } from '../../i18n/translations';
import type { JoinState, Reason } from '../../model/join_state';
import { model } from '../../model/model';
import { roomConnection } from '../../session/connection/room_connection';
import { reasonText } from '../../session/removal_text';
import { Scope } from '../../session/scope';
import { appendSystemLine } from '../../session/system_lines';
import { withLatinDigits } from '../../text/digits';
import { firstOf, integerOrNull } from '../../text/lenient_json';

const ENTRY_TIMEOUT_MS = 70_000;
/** Counted from the start as well; people need longer than machines. */
const DOOR_TIMEOUT_MS = 120_000;

export type EntryOutcome =
  | { readonly kind: 'inside' | 'cancelled' }
  | { readonly kind: 'timeout'; readonly reason: string }
  | {
      readonly kind: 'refused';
      readonly reason: string;
      /** It failed for want of the name's password. */
      readonly needsNamePassword: boolean;
    };

/** One attempt to get into the chosen room, from its creation on. It ends exactly once. */
export class RoomEntry {
  readonly outcome: Promise<EntryOutcome>;
  private finish!: (outcome: EntryOutcome) => void;
  private readonly scope = new Scope();
  /** The time that the way in may take. */
  private timeouts = new Scope();

  /** `waited` who was at the room's door already when the page was loaded anew. */
  constructor({ waited = false } = {}) {
    this.outcome = new Promise((resolve) => {
      this.finish = (outcome) => {
        this.scope.end();
        this.timeouts.end();
        resolve(outcome);
      };
    });
    this.startTimeouts();
    void (waited ? roomConnection.comeBack() : roomConnection.enter());
    this.scope.addCleanup(
      // Of a page that has ended, too, the reason tells.
      reaction(
        () => [model.room.joinState, model.room.activePage] as const,
        ([joinState]) => this.applyJoinState(joinState),
        { fireImmediately: true },
      ),
    );
  }

  /** Takes over what another page, or another device, does under this name. */
  continueHere(): void {
    this.startTimeouts();
    void roomConnection.comeBack();
  }

  /** Nothing of this attempt opens anything from now on. */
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

  private finishWithReason(reason?: Reason): void {
    const text = reason ? reasonText(reason) : '';
    // Another part of the app has left the room meanwhile, or the other page has ended: then the user can
    // enter again.
    if (!reason || !text) this.finish({ kind: 'cancelled' });
    else if (reason.why === 'elsewhere') this.timeouts.end();
    else {
      const needsNamePassword = reason.why === 'refused' && reason.needsNamePassword === true;
      this.finish({ kind: 'refused', reason: text, needsNamePassword });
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
 * Tells of a useless password of the room, and keeps another in the saved login. An open room lets everybody in,
 * also with a mistyped one, of which the server says nothing but the rank. A closed one is opened by its password,
 * which need not give any.
 */
export async function checkEnteredPassword(login: LoginProfile): Promise<void> {
  const { room, loginType } = model;
  // Who enters as a guest was asked for none.
  if (loginType === '1' || room.password.trim() === '') return;
  const receivedRank = () => integerOrNull(firstOf(room.ownAuthority, 'rank', 'type'));
  await when(() => receivedRank() !== null);
  if (receivedRank() !== 0 || room.settings.lock === 'closed') {
    await loginProfiles.keepRoomPassword(room.number, login);
    return;
  }
  const hasOtherDigits = withLatinDigits(room.password) !== room.password;
  appendSystemLine(tr(hasOtherDigits ? 'room_password_digits' : 'room_password_useless'), {
    isEssential: true,
  });
}
